import { defineConnector } from '#packages/engine'

export const connector = defineConnector({
  id: 'web',
  name: 'The web',
  logo:
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#7cc4f5" stroke-width="1.6">' +
    '<circle cx="12" cy="12" r="9"/><path d="M3 12h18M12 3c-5 5-5 13 0 18M12 3c5 5 5 13 0 18"/></svg>',
  line: 'read a page, search the web',
  for: ['chat', 'spaces'],
  can: 'Read any web page by its link, as plain text, and search the web.',
  reads: 'Reads the pages you give it, as anyone would. Never signs in anywhere.',
  how: 'Nothing to connect: it is the open web.',
  effort: 1,
})
