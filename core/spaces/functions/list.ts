import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { list } from '../engine/records/list.ts'

export const fn = defineFunction({
  name: 'spaces.list',
  tier: 'read',
  says: 'Every space, newest change first',
  input: z.object({}),
  effect: ['reads'],
  story: {
    doing: () => 'Looked at your spaces',
    done: (_, { summary }) => summary ?? 'Looked at your spaces',
  },
  run() {
    const { spaces, suggestion } = list()
    return {
      summary: spaces.length > 0 ? count(spaces.length, 'space') : 'No spaces yet',
      open: '#/spaces',
      data: {
        spaces: spaces.map(({ id, name, topic, claims, flows, apps }) => ({
          space: id,
          name,
          about: topic,
          things: claims,
          flows,
          apps,
        })),
        ...(suggestion && { suggestion }),
      },
    }
  },
})
