import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { listed, matches } from '../engine/store/listed.ts'
import type { ListedExtension } from '../engine/types/store.ts'

export const fn = defineFunction({
  name: 'apps.list',
  tier: 'read',
  says: 'Every extension: what it is for, what it works with, and whether it is on your rail; or the ones that match some words',
  input: z.object({ words: z.string().optional() }),
  effect: ['reads'],
  story: {
    doing: ({ words }) =>
      words?.trim() ? `Looking for extensions for “${words}”` : 'Reading the extensions',
    done: (_, { summary }) => summary || 'Read the extensions',
  },
  run({ words = '' }) {
    const all = listed()
    const data = words.trim() ? all.filter((entry) => matches(entry, words)) : all
    const pinned = all.filter(({ rail }) => rail === 'pinned')
    const rail = namesOf(pinned) || 'only the ones always there'
    return { summary: `${headOf(data, words)} On your rail: ${rail}.`, data }
  },
})

function headOf(entries: ListedExtension[], words: string) {
  const number = count(entries.length, 'extension')
  if (!words.trim()) return `${number}.`
  const verb = entries.length === 1 ? 'matches' : 'match'
  const names = entries.length > 0 ? `: ${namesOf(entries)}` : ''
  return `${number} ${verb} “${words}”${names}.`
}

const namesOf = (entries: ListedExtension[]) => entries.map(({ name }) => name).join(', ')
