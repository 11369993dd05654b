import { isEnded } from '#packages/contracts/tessary-crypto.ts'
import { bodyOf } from '#packages/engine'
import { chainOf, personOf } from '../device/records.ts'
import type { Area } from '../types/areas.ts'
import { presses } from '../view/press.ts'
import { openRecovery } from './open-recovery.ts'
import { forgetSaved, recoveryView } from './recovery-view.ts'
import { removeByRecovery } from './remove-by-recovery.ts'
import { checkRemoved, removedFrom } from './removed.ts'
import { saveRecovery } from './save-recovery.ts'

/** The recovery file, and whether this computer was taken off its person’s list. */
export const recovery: Area = {
  answers: { checkRemoved },
  routes(door, n) {
    door.post('/tessary/recovery/save', async (c) => {
      const { phrase, place } = await bodyOf(c)
      const saved = await saveRecovery(n, { phrase, place })
      return c.json({ ...n.on.view(), saved })
    })
    const press = presses(door, n)
    press('/tessary/recovery/open', ({ path, phrase, remove }) =>
      openRecovery(n, { path, phrase, remove }),
    )
    press('/tessary/recovery/remove', ({ path, phrase, id, own }) =>
      removeByRecovery(n, { path, phrase, id, own }),
    )
  },
  view(n) {
    if (!personOf(n)) return {}
    return {
      recovery: recoveryView(n),
      removed: isEnded(chainOf(n)) ? undefined : removedFrom(n),
    }
  },
  forget: (n) => forgetSaved(n),
}
