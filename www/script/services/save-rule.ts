/** Stores a link or a rule of the alarm as it is given: read it anew right before. The user's own rules have a `Keeper`. */
import { type GatewayObject, unlessDone } from '../core/gateway';
import { listShelf, sameFields } from './keeping';

/** Gives the rule's id. Without one it is a new rule; without a rule, the one with that id goes. */
export async function saveRule(
  gateway: GatewayObject,
  id: string | number | null | undefined,
  rule: object | null,
): Promise<string> {
  const shelf = listShelf(gateway, 'rle');
  let number = id === null || id === undefined ? null : String(id);
  const isDone = async (): Promise<boolean> => {
    if (!rule) return shelf.lacks!(number!);
    const rules = await shelf.read();
    const found = Object.keys(rules).find((one) => one === (number ?? one) && sameFields(rules[one], rule));
    number = found ?? number;
    return !!found;
  };
  try {
    if (rule) number = await shelf.write(number, rule);
    else await shelf.remove(number!);
  } catch (error) {
    if (await unlessDone(error, isDone)) throw error;
  }
  return number!;
}
