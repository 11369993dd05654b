import { z } from 'zod'
import { count, defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { fileOf } from '../client/file-of.ts'
import { client } from '../client/index.ts'

export const fn = defineFunction({
  name: 'figma.file',
  tier: 'read',
  says: withAccount(
    'A Figma file’s pages and the frames on each (inside sections too), with where each frame sits',
    ACCOUNT,
  ),
  input: z.object({ link: z.string().min(1) }),
  effect: ['reads'],
  needs: ['figma'],
  story: {
    doing: () => 'Reading the Figma file',
    done: (_, { summary }) => summary || 'Read the Figma file',
  },
  async run({ link }) {
    const file = await client.file(fileOf(link).key)
    const frames = file.pages.flatMap((page) => page.frames)
    return {
      summary: `“${file.name}”: ${count(file.pages.length, 'page')}, ${count(frames.length, 'frame')}`,
      data: file,
    }
  },
})
