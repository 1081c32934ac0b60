/** Mails and push messages in tasks: gateways list their fields in the action itself, and take them in a record of their own. */
import { CFG } from '../../script/core/config';
import type { GatewayObject } from '../../script/core/gateway';
import { isRecord } from '../../script/core/readers';
import type { TaskElement } from './index';

export function withMessage(action: TaskElement, { _hwv }: GatewayObject): TaskElement {
  const { recipients, message, failed: _failed, ...others } = action;
  const { subtype } = action;
  if ((subtype !== 'PUSH' && subtype !== 'EMAIL') || isRecord(message)) return action;
  const content = { subject: '', snsType: subtype, message, app: CFG.defaults.vendorName, recipients };
  return { ...others, ...(subtype === 'EMAIL' && { isKx: _hwv !== 'EA' }), message: content };
}
