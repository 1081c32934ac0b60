/** Saves the configuration on the first gateway, and loads it from there. Both say first what they replace. */
import type { GatewayObject } from '../../core/gateway';
import type { Scope } from '../../core/scope';
import { confirmed } from '../../devices/confirm';
import { type ConfigResult, MGatewayConfigHandler } from '../../services/backup/gateway-config';
import { MGateway, takesChanges } from '../../services/gateway';
import { MStartUpHandler } from '../../services/startup';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';

/** Nothing when the user has been told already why it can't be done. */
type Work = (handler: MGatewayConfigHandler, gateway: GatewayObject) => Promise<ConfigResult | null>;

const NO_CONFIGURATION = '000101';

export class MGatewayConfigView {
  /** That of the menu, which closes after a success. */
  constructor(private readonly scope: Scope) {}

  async _save(): Promise<void> {
    const result = await this.run('override_gw_config_confirm', null, async (handler, gateway) =>
      (await takesChanges(gateway._gateway!)) ? handler.save(gateway) : null,
    );
    if (result?.success) this.succeed();
    else if (result) MNoty.error(text('request_error'));
  }

  async _load(): Promise<void> {
    const waiting = text('loading_config');
    const result = await this.run('load_config_from_gateway_confirm', waiting, (handler, gateway) =>
      handler.load(gateway),
    );
    if (!result) return;
    if (result.success) {
      // The dashboard lies below, with a menu that depends on the gateways.
      MEvents.trigger(MEvents.GATEWAY_ADDED);
      MStartUpHandler.checkLoaded();
      this.succeed();
    } else if (result.code === NO_CONFIGURATION) MNoty.info(text('t_no_gateway_config_saved'));
    else MNoty.warning(text('request_error'));
  }

  private async run(question: TextKey, waiting: Child, work: Work): Promise<ConfigResult | null> {
    const record = MGateway.getFirstGw();
    const gateway = MGateway.getUXA(record);
    if (!gateway) {
      MNoty.info(text('gw_is_required'));
      return null;
    }
    if (!(await confirmed(text(question), text('yes'), text('no'), { title: record?.name }))) return null;
    return busy(waiting, () => work(new MGatewayConfigHandler(), gateway));
  }

  private succeed(): void {
    MNoty.success(text('request_success'));
    if (!this.scope.ended) MPageHandler.back();
  }
}
