/** The stored rooms, as all screens show them. */
import { SystemData } from '../../modules/systemdata';
import type { RoomRecord } from '../core/records';
import { inOrder } from './order';

export const roomsInOrder = (): RoomRecord[] => inOrder(SystemData.getRooms(), ({ order }) => order);
export const roomOf = (index?: number): RoomRecord | undefined =>
  SystemData.getRooms((room) => room.index === index)[0];
