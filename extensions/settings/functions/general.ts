import { z } from 'zod'
import { defineFunction, type FunctionContext } from '#packages/contracts'
import { shownPath } from '#packages/os'
import { setGeneral } from '../engine/general/general.ts'
import { nextWork, workPath } from '../engine/general/work-folder.ts'

export const fn = defineFunction({
  name: 'settings.general',
  tier: 'action',
  says: 'Change what is general: whether the Tessary opens at login, the folder your work is saved in (null for its own), and null for wall to be asked again before commands run without one',
  input: z.object({
    openAtLogin: z.boolean().optional(),
    work: z.string().nullable().optional(),
    wall: z.null().optional(),
  }),
  effect: ['changes'],
  story: {
    doing({ work }) {
      if (work === undefined) return 'Changing your general settings'
      return `Saving your work in ${work === null ? 'the Tessary’s own folder' : shownPath(work)}`
    },
    done: (_, { summary }) => summary ?? 'Changed your general settings',
  },
  async run(change, ctx) {
    if (change.work !== undefined && !(await mayMoveWork(change.work, ctx))) {
      const line = 'Not run: the person said no.'
      return { state: 'failed', summary: `${line} Nothing was changed.`, error: { line } }
    }
    return { summary: setGeneral(change), open: '#/settings/general' }
  },
})

/** In another folder nobody sees their spaces any more. */
async function mayMoveWork(work: string | null, { caller, agreed, ask }: FunctionContext) {
  if (caller.user || agreed) return true
  const folder = workPath(work)
  if (folder === nextWork()) return true
  const answer = await ask({
    title: `Save your work in ${shownPath(folder)}?`,
    sub: 'From the next start your spaces and files are looked for there. Nothing is moved.',
    answers: [
      { value: 'yes', label: 'Save it there', kind: 'go' },
      { value: 'no', label: 'Don’t', kind: 'quiet' },
    ],
    why: 'It always asks before your work is saved in another folder.',
  })
  return answer.value === 'yes'
}
