import { recordsOf } from '../places/records.ts'
import { toolNames } from '../places/shelves.ts'
import { toolsBroughtBy } from '../shelf/tools-choice.ts'
import { lab } from '../state/lab.ts'

/** The models’ cache, and the tools’ programs. */
const NO_ITEMS = ['hf', 'bin']

/** What an experiment uses of the shelves: "data/<name>", sorted. */
export function shelfItems(experiment: string, pile: string): string[] {
  const { root } = lab()
  const read = recordsOf(pile).flatMap((record) =>
    record.read.flatMap((path) => {
      const [, shelf, name = ''] = /^shelf:(models|data|tools)\/([^/]+)/.exec(path) ?? []
      return shelf && !NO_ITEMS.includes(name) ? `${shelf}/${name}` : []
    }),
  )
  const tools = toolsBroughtBy(root, experiment, toolNames(root)).map((name) => `tools/${name}`)
  return [...new Set([...read, ...tools])].sort()
}
