/** Reading a gateway that the app doesn't know yet, and asking the user for its password until it is right. */
import { CODES, UXAGatewayAdmin } from '../../../modules/gateway';
import type { Reply } from '../../core/gateway';
import type { Scope } from '../../core/scope';
import { MInputDlg } from '../../ui/dialogs';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { searching } from './sheet';

/** Neither data nor a refusal: the gateway did not answer, or with another error. */
interface GatewayAnswer {
  data?: Reply;
  isRefused: boolean;
}
/** What a gateway told, and the password with which it did; none when it has no password. */
interface OpenedGateway {
  data?: Reply;
  password?: string;
}

interface PasswordQuestion {
  scope: Scope;
  address: string;
  /** Tells gateways apart where there are several. */
  hint?: Child;
  /** Filled in to begin with. */
  password?: string;
}

export function readGateway(address: string, password?: string): Promise<GatewayAnswer> {
  const { getGatewayInfos, hash } = UXAGatewayAdmin.K2;
  return new Promise((resolve) =>
    getGatewayInfos(address, password ? hash(password) : null, (answer) =>
      resolve({ data: answer?.data, isRefused: answer?.error?.code === CODES.password }),
    ),
  );
}

/** Goes on from a first answer without a password. Null when the user doesn't know the password. */
export async function unlocked(first: GatewayAnswer, question: PasswordQuestion): Promise<OpenedGateway | null> {
  if (!first.isRefused) return { data: first.data };
  if (question.scope.ended) return null;
  MNoty.info(text('gatewayPassProtected'));
  return askPassword(question);
}

/** A password counts as right only when the gateway has told about itself with it. */
export function askPassword({ scope, address, hint, password }: PasswordQuestion): Promise<OpenedGateway | null> {
  return new Promise((resolve) => {
    let opened: OpenedGateway | null = null;
    const dialog = new PasswordDialog(password, () => resolve(opened));
    const check = async (typed: string): Promise<void> => {
      MNoty.clear();
      const { data, isRefused } = await busy(searching(), () => readGateway(address, typed));
      if (!dialog.isOpen) return;
      if (!data) return MNoty.warning(text(isRefused ? 'gatewayPwProtected2' : 'setup_no_gateway_detected'));
      opened = { data, password: typed };
      dialog.hide();
    };
    dialog
      .setLabel(text('password'))
      .setSubLabel(hint)
      .isPassword()
      .setCallback((typed) => void check(typed))
      .show();
    scope.onEnd(() => dialog.hide());
  });
}

/** Tells when it is gone, also when the user has cancelled it. */
class PasswordDialog extends MInputDlg {
  constructor(
    password: string | undefined,
    private readonly gone: () => void,
  ) {
    super(password);
  }
  protected override onClosed(): void {
    this.gone();
  }
}
