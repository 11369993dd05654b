import { client } from '../client/index.ts'

const MOST_FRAMES = 20

export interface Wanted {
  id: string
  name: string
}

/** The frames asked for by id or name; else the link’s own node, or all of the file. */
export async function wantedFrames(
  { key, node }: { key: string; node?: string },
  asked: string[] = [],
): Promise<Wanted[]> {
  if (asked.length && asked.every((id) => /^\d+:\d+$/.test(id))) {
    return asked.slice(0, MOST_FRAMES).map((id) => ({ id, name: id.replace(':', '-') }))
  }
  if (!asked.length && node) return [{ id: node, name: node }]

  const { pages } = await client.file(key)
  const names = asked.map((name) => name.toLowerCase())
  return pages
    .flatMap(({ frames }) => frames)
    .filter(
      ({ id, name }) => !asked.length || asked.includes(id) || names.includes(name.toLowerCase()),
    )
    .slice(0, MOST_FRAMES)
}
