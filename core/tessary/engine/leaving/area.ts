import { inTurn } from '#packages/contracts'
import { personOf } from '../device/records.ts'
import { perState } from '../per-state.ts'
import type { Area } from '../types/areas.ts'
import { presses } from '../view/press.ts'
import { lastOnList } from './last-on-list.ts'
import { leave } from './leave.ts'
import { startOver } from './start-over.ts'

/** How this computer leaves its person’s list, and how a handle ends. */
export const leaving: Area = {
  routes(door, n) {
    const press = presses(door, n)
    press('/tessary/leave', ({ end }) => pressInTurn(n)(() => leave(n, { end: end === true })))
    press('/tessary/key/start-over', () => pressInTurn(n)(() => startOver(n)))
  },
  view: (n) => ({ leave: personOf(n) ? { last: lastOnList(n) } : undefined }),
}

/** Two that forget at once could leave a device without its key. */
const pressInTurn = perState(inTurn)
