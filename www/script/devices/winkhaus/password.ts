/** The app keeps no password of a lock: the home gateway, which opens it, gets it. */
import { succeeds } from '../../core/async';
import type { DeviceInfo } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { answerTo, handlerFor } from '../kit/lan/home';

export async function handOverPassword({ id = '', gateway }: DeviceInfo, password: string): Promise<void> {
  const sent = answerTo((done) => handlerFor('Winkhaus', gateway).setPassword(id, password, done));
  if (!(await succeeds(sent))) MNoty.error(text('request_error'));
}
