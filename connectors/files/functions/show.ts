import { basename } from 'node:path'
import { defineFunction, TessaryError } from '#packages/contracts'
import { desk, NO_DESK, platformWords } from '#packages/os'
import { existing, givenPath, WHICH_FILE } from '../read/which-file.ts'

const IN = `in ${platformWords().files}`

export const fn = defineFunction({
  name: 'files.show',
  tier: 'read',
  says: `Show a file ${IN}`,
  input: WHICH_FILE,
  effect: ['reads'],
  story: {
    doing: (input) => `Showing ${basename(givenPath(input))} ${IN}`,
    done: (input) => `Showed ${basename(givenPath(input))} ${IN}`,
  },
  async run(input, ctx) {
    const { file } = await existing(input, ctx)
    if (!(await desk().reveal(file))) throw new TessaryError(NO_DESK, { status: 501 })
    return { summary: `Showed ${basename(file)} ${IN}`, data: { file } }
  },
})
