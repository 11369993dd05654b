import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { setGeneral } from '../engine/general/general.ts'

export const fn = defineFunction({
  name: 'settings.general',
  tier: 'action',
  says: 'Whether the Tessary opens at login, the folder your work is saved in (null for its own), and null for wall to be asked again before commands run without one',
  input: z.object({
    openAtLogin: z.boolean().optional(),
    work: z.string().nullable().optional(),
    wall: z.null().optional(),
  }),
  effect: ['changes'],
  story: {
    doing: () => 'Changing your general settings',
    done: (_, { summary }) => summary ?? 'Changed your general settings',
  },
  async run(change) {
    return { summary: setGeneral(change), open: '#/settings/general' }
  },
})
