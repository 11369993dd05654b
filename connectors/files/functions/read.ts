import { basename } from 'node:path'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { readFile } from '../read/read-file.ts'
import { givenPath, WHICH_FILE } from '../read/which-file.ts'

export const fn = defineFunction({
  name: 'files.read',
  tier: 'read',
  says: `Read a file on this ${platformWords().computer}: its text, or a picture of it when it has no text to read`,
  input: WHICH_FILE,
  effect: ['reads'],
  story: {
    doing: (input) => `Reading ${basename(givenPath(input))}`,
    done: (_, { summary }) => summary || 'Read the file',
  },
  run: readFile,
})
