import type { McpView } from '#connectors/src'

/** What the person connects: a program on this computer, a server behind a link, or an API. */
export type OwnKind = 'command' | 'link' | 'api'

/** The fields of an own connector, as they are typed. */
export interface OwnSheet {
  kind: OwnKind
  name: string
  /** The command line, the link, or the API’s address. */
  address: string
  /** Lines of a name, "=" and a value. An empty value keeps the one that it had. */
  env: string
  header: string
  key: string
}

export function sheetOf(server?: McpView): OwnSheet {
  const sheet: OwnSheet = {
    kind: 'command',
    name: server?.name ?? '',
    address: '',
    env: '',
    header: '',
    key: '',
  }
  if (server?.how === 'link') {
    return { ...sheet, kind: 'link', address: server.link, header: server.header ?? '' }
  }
  if (!server) return sheet
  const words = [server.command, ...server.args]
  return {
    ...sheet,
    address: words.map((word) => (/\s/.test(word) ? JSON.stringify(word) : word)).join(' '),
    env: server.env.map((variable) => `${variable}=`).join('\n'),
  }
}

/** The sheet as the connect code takes an MCP server. */
export function serverOf({ kind, name, address, env, header, key }: OwnSheet) {
  return kind === 'command'
    ? { name, command: address, env }
    : { name, link: address, header, token: key }
}
