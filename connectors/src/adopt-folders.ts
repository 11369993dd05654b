import type { Engine, LoadedConnector, Reader } from '#packages/engine'
import type { Services } from './types.ts'

/** Takes what connector folders bring into the tables that the connect code reads, each once. */
export function adoptFolders({ known }: Engine, { catalogue, addReader }: Services) {
  const adopted = new WeakSet<LoadedConnector>()

  function adopt({ id, identity, offers = [], ways, reader }: LoadedConnector) {
    if (ways.length) {
      catalogue.addWords(identity, offers)
      catalogue.addWays(id, ways)
    }
    const look = ways.find((way) => way.look)?.look
    if (look) catalogue.addLook(id, look)
    for (const [service, one] of readersOf(id, reader)) addReader(service, one, id)
  }

  return () => {
    for (const connector of known.connectors) {
      if (adopted.has(connector)) continue
      adopted.add(connector)
      adopt(connector)
    }
  }
}

/** A connector reads its own service, or several that it names. */
function readersOf(id: string, reader: LoadedConnector['reader']): [string, Reader][] {
  if (!reader) return []
  const isOne = typeof reader.items === 'function'
  return isOne ? [[id, reader as Reader]] : Object.entries(reader as Record<string, Reader>)
}
