import { defineTool, textArg } from '#packages/agent'
import { readDesign } from '../engine/folder/design-file.ts'
import { search } from '../engine/system/icon-search.ts'
import { svgOf } from '../engine/system/icon-sets.ts'

const MOST = 40

export const findIcons = defineTool({
  name: 'find_icons',
  says: 'Icons from this design’s picked sets that match some words: their names for <Icon name="…" />.',
  schema: {
    type: 'object',
    properties: { words: { type: 'string' } },
    required: ['words'],
    additionalProperties: false,
  },
  step: () => 'Looking for icons',
  reads: true,
  async run(args, { folders, say }) {
    const [folder] = folders
    if (folder === undefined) return 'error: this turn has no design folder.'
    const words = textArg(args, 'words')
    const { sets } = readDesign(folder).icons
    const icons = search(words, sets, MOST).filter((ref) => svgOf(ref))
    say('Looked for icons')
    return icons.join('\n') || `No icon matches “${words}” in ${sets.join(', ')}.`
  },
})
