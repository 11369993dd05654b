import { lateWrites, perEngine } from '#packages/engine'
import { lab } from './lab.ts'

/** What the disk had no room for in the Lab’s chats, by their keys: it is written once there is some. */
export const late = perEngine((e) => lateWrites(e, 'lab', () => lab().closed.aborted))
