import { statSync } from 'node:fs'
import { basename } from 'node:path'
import { badInput } from '#packages/contracts'
import { dataDir, functionsDir, modelsDir, toolsDir } from '../../../places/folders.ts'
import { reallyInside } from '../../../places/paths.ts'
import { lab } from '../../../state/lab.ts'
import type { DataRow } from '../../../types/bring.ts'
import { copyIn } from '../put-in.ts'
import { copyName } from './copy-name.ts'

/** Copies the file of an item of the Library; gives its row, undefined when the file isn’t there. */
export async function copyItem(
  experiment: string,
  item: Record<string, unknown>,
  folder: string,
): Promise<(DataRow & { file: string }) | undefined> {
  const { file } = item
  if (typeof file !== 'string' || !statSync(file, { throwIfNoEntry: false })) return undefined
  refuseShelves(file)
  const path = await copyIn(experiment, file, `in/${folder}/${copyName(file, item)}`)
  if (path === undefined) return undefined
  const fact = (name: string) => item[name] ?? null
  return {
    item: fact('item'),
    kind: fact('kind'),
    title: fact('title'),
    file: path,
    width: fact('width'),
    height: fact('height'),
    seconds: fact('seconds'),
    bytes: fact('bytes'),
    source: fact('source'),
    heart: fact('heart'),
  }
}

/** The Library shows the data shelf’s tables, too. */
function refuseShelves(file: string) {
  const { root } = lab()
  const shelves = [modelsDir(root), dataDir(root), functionsDir(root), toolsDir(root)]
  if (!shelves.some((shelf) => reallyInside(shelf, file))) return
  throw badInput(`${basename(file)} is on Lab’s shelf: use it by its path, never a copy.`)
}
