import type { Stats } from 'node:fs'
import { mkdir, readdir, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import {
  blocked,
  count,
  type FunctionContext,
  type FunctionResult,
  TessaryError,
} from '#packages/contracts'
import { platformWords } from '#packages/os'
import { client } from '../client/index.ts'
import { kindOf } from '../find/kinds.ts'
import { fileText } from './file-text.ts'
import { existing, type WhichFile } from './which-file.ts'

const MOST_NAMES = 200
const PICTURE_MS = 30_000
const PICTURE_PIXELS = 1600
const DETAIL_LETTERS = 300

/** What a file holds, as a person or a model can take it in. */
export async function readFile(
  input: WhichFile & { from?: number },
  ctx: FunctionContext,
): Promise<FunctionResult> {
  const { file, entry } = await existing(input, ctx)
  try {
    return await contentOf(file, entry, ctx, input.from)
  } catch (error) {
    // macOS keeps programs out of the Documents folder, among others, until the person lets them in.
    if (!['EACCES', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '')) throw error
    const { computer } = platformWords()
    throw blocked(
      `This ${computer} doesn’t let The Tessary read ${basename(file)}.`,
      'Allow it in the system’s settings, then ask again.',
    )
  }
}

async function contentOf(
  file: string,
  entry: Stats,
  ctx: FunctionContext,
  from?: number,
): Promise<FunctionResult> {
  const name = basename(file) || file
  const pictureRead = (summary: string, picture: string) => ({
    summary,
    data: { file, kind: 'picture', picture, bytes: entry.size },
    seen: [picture],
  })

  if (entry.isDirectory()) {
    const names = (await readdir(file)).filter((inside) => !inside.startsWith('.'))
    return {
      summary: `${name} holds ${count(names.length, 'item')}`,
      data: { file, kind: 'folder', inside: names.slice(0, MOST_NAMES) },
    }
  }
  if (kindOf(file) === 'picture') return pictureRead(`${name} is a picture`, file)

  const read = await fileText(file, entry, from)
  if (!read) return pictureRead(`A picture of ${name}`, await pictureOf(file, ctx))
  const part = read.from > 0 ? ` from letter ${read.from} on` : ' (the start of it)'
  return {
    summary: `Read ${name}${read.cut || read.from > 0 ? part : ''}`,
    data: { file, kind: 'text', ...read },
  }
}

/** Drawn by macOS as its Finder shows the file. */
async function pictureOf(file: string, { paths }: FunctionContext): Promise<string> {
  const name = basename(file)
  const folder = join(paths.temp(), 'look')
  await mkdir(folder, { recursive: true })
  const args = ['-t', '-s', String(PICTURE_PIXELS), '-o', folder, file]
  const { code, err } = await client.run('qlmanage', args, { timeout: PICTURE_MS })
  const picture = join(folder, `${name}.png`)
  const isDrawn = code === 0 && (await stat(picture).catch(() => undefined))
  if (isDrawn) return picture
  throw new TessaryError(`${name} has no text to read, and no picture of it could be made.`, {
    detail: err.slice(0, DETAIL_LETTERS),
    status: 422,
  })
}
