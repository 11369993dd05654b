import { defineConnector } from '#packages/engine'
import { platformWords } from '#packages/os'

const { computer, trash } = platformWords()

export const connector = defineConnector({
  id: 'files',
  name: `This ${computer}`,
  logo:
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#e5a13a" stroke-width="1.6" stroke-linejoin="round">' +
    '<path d="M3 18V6a1 1 0 0 1 1-1h5l2 3h9a1 1 0 0 1 1 1v9a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1z"/></svg>',
  line: `find, read and save files on this ${computer}`,
  for: ['chat', 'spaces', 'design'],
  can: `Find, read, save and show files on this ${computer}, and move them to ${trash}.`,
  reads:
    'Reads the files you point it at. Saves only where you say and never over a file; nothing deletes for good.',
  how: `Nothing to connect: it is this ${computer}.`,
  effort: 1,
})
