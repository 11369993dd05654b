import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { isActive, recOf } from '../engine/sessions/rows.ts'
import { sessionLink } from '../engine/things.ts'
import { helperCard } from '../engine/view/helper-card.ts'
import { sessionOut } from '../engine/view/session-view.ts'

export const fn = defineFunction({
  name: 'code.session',
  tier: 'read',
  says: 'One coding session: where it is and the helper’s last message, as it wrote it',
  input: z.object({
    session: z.string().min(1),
    thread: z.boolean().optional().describe('the whole session, as Code’s screen draws it'),
  }),
  effect: ['reads'],
  story: { doing: () => 'Reading a coding session', done: () => 'Read the coding session' },
  run({ session: key, thread }) {
    const session = recOf(key)
    const { id, project, title, state, said = null, task } = session
    return {
      summary: `${title}: ${isActive(session) ? 'still on it' : state}.`,
      open: sessionLink(session),
      data: present({
        session: id,
        project,
        title,
        state,
        said,
        task,
        card: helperCard(session),
        view: thread ? sessionOut(session) : undefined,
      }),
    }
  },
})
