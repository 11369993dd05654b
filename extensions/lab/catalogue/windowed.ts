import { present } from '#packages/contracts'
import type { CatalogueTool } from '../engine/types/catalogue.ts'
import { installs, type Packages } from './installs.ts'

interface App extends Packages {
  id: string
  name: string
  line: string
  /** Its folder in a Mac’s Applications, and the program in it, where they aren’t called by its name. */
  app?: string
  mac?: string
  /** What starts it elsewhere. */
  program: string
  files?: CatalogueTool['files']
}

function app({
  id,
  name,
  line,
  app = name,
  mac = app,
  program,
  files,
  ...names
}: App): CatalogueTool {
  const folder = `Applications/${app}.app/Contents/MacOS`
  return present({
    id,
    name,
    kind: 'screen' as const,
    line,
    programs: [mac],
    places: { darwin: [`/${folder}`, `~/${folder}`] },
    starts: { name: app, program },
    files,
    install: installs(names),
  })
}

/** Apps with a window of their own. */
export const WINDOWED: CatalogueTool[] = [
  app({
    id: 'obsidian',
    name: 'Obsidian',
    line: 'Notes that link to each other',
    program: 'obsidian',
    files: { place: 'Obsidian', ext: 'md', new: 'Untitled.md' },
    cask: 'obsidian',
    winget: 'Obsidian.Obsidian',
    page: 'https://obsidian.md/download',
  }),
  app({
    id: 'postman',
    name: 'Postman',
    line: 'Requests to servers, with their answers',
    program: 'postman',
    cask: 'postman',
    winget: 'Postman.Postman',
    page: 'https://www.postman.com/downloads/',
  }),
  app({
    id: 'insomnia',
    name: 'Insomnia',
    line: 'Requests in REST, GraphQL and gRPC',
    program: 'insomnia',
    cask: 'insomnia',
    winget: 'Insomnia.Insomnia',
    page: 'https://insomnia.rest/download',
  }),
  app({
    id: 'bruno',
    name: 'Bruno',
    line: 'Requests kept as plain files',
    program: 'bruno',
    files: { place: 'Bruno', ext: 'bru' },
    cask: 'bruno',
    winget: 'Bruno.Bruno',
    page: 'https://www.usebruno.com/downloads',
  }),
  app({
    id: 'altair',
    name: 'Altair',
    line: 'Queries to GraphQL servers',
    app: 'Altair GraphQL Client',
    program: 'altair',
    cask: 'altair-graphql-client',
    winget: 'altair-graphql.altair',
    page: 'https://altairgraphql.dev/#download',
  }),
  app({
    id: 'hoppscotch',
    name: 'Hoppscotch',
    line: 'A light window for requests',
    mac: 'hoppscotch-desktop',
    program: 'hoppscotch-desktop',
    cask: 'hoppscotch',
    winget: 'hoppscotch.Hoppscotch',
    page: 'https://hoppscotch.com/download',
  }),
]
