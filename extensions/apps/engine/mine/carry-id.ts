import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { codeFiles } from '#packages/engine'
import { writeAtomic } from '#packages/store'

const CODE = /\.[mc]?[jt]sx?$/
/** One letter a byte, so that all around an id stays as it was, whatever wrote the file. */
const BYTES = 'latin1'

/** The files in which an extension’s id may stand; `own` are the folders of its data. */
export async function codeOf(folder: string, own: string[]): Promise<string[]> {
  const paths: string[] = []
  for await (const { path, link } of codeFiles(folder, own)) {
    if (!link && CODE.test(path) && !path.split('/').includes('dist')) paths.push(path)
  }
  return paths
}

/**
 * Puts another id into an extension’s code: where its functions are named in quotes, and where its
 * `extension.ts` says who it is. Nothing comes in between, and a write that fails takes back those
 * before it.
 */
export function carryId(folder: string, paths: string[], old: string, id: string) {
  const word = RegExp.escape(old)
  const owner = new RegExp(`(["'\`])${word}(?=\\.[A-Za-z_])`, 'g')
  const identity = new RegExp(`\\b(id\\s*:\\s*)(["'\`])${word}\\2`)

  const files = paths.flatMap((path) => {
    const before = bytesOf(join(folder, path))
    const withOwner = before.replace(owner, (_, quote: string) => `${quote}${id}`)
    const after =
      path === 'extension.ts'
        ? withOwner.replace(
            identity,
            (_, key: string, quote: string) => `${key}${quote}${id}${quote}`,
          )
        : withOwner
    return after === before ? [] : [{ path, before, after }]
  })

  const write = (path: string, text: string) => {
    writeAtomic(join(folder, path), Buffer.from(text, BYTES))
  }
  let done = 0
  try {
    for (const { path, after } of files) {
      write(path, after)
      done++
    }
  } catch (error) {
    for (const { path, before } of files.slice(0, done)) write(path, before)
    throw error
  }
}

/** Empty for a file that is gone by now or can’t be read, and so can’t run either. */
function bytesOf(file: string) {
  try {
    return readFileSync(file, BYTES)
  } catch {
    return ''
  }
}
