import { existsSync } from 'node:fs'
import { cp, mkdir, readdir, rename, rm, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, join, resolve } from 'node:path'
import { inTurn, TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { cleanEnv, freeName, linkTree, places } from '#packages/os'
import { runProcess } from '#packages/sandbox'
import { diskFiles } from '#packages/store'
import { refuseLink } from '../../places/paths.ts'
import { readQuestion } from '../../places/question.ts'
import { recordOf } from '../../places/records.ts'
import { mark } from '../../places/sessions.ts'
import { pileFor } from '../../places/workspace.ts'
import { bytesWords } from '../../runs/words.ts'
import { lab } from '../../state/lab.ts'
import type { ExportedZip } from '../../types/share.ts'
import { shelfMd } from './shelf-md.ts'

/** What the engine may have at the top of a place. */
const OWN = ['.git', '.lab']
/** What a zip takes of the record: its keys, sites and snapshots stay. */
const OF_RECORD = ['runs', 'results']

/** Milliseconds. */
const MOST_WAIT = 60 * 60_000

/** Two of one experiment would fill the same folder. */
const exportTurn = perEngine(inTurn)

/** An experiment’s place, runs and results in one zip; into Downloads, or the folder `to`. */
export async function exportZip(
  experiment: string,
  { to }: { to?: string } = {},
): Promise<ExportedZip> {
  const { cache, options, log } = lab()
  const name = `${basename(pileFor(experiment))}.zip`
  // "~/Desktop" and "Desktop" lie in the person’s home, and never where the engine was started.
  const folder = to
    ? resolve(homedir(), to.replace(/^~(?=[/\\]|$)/, '.'))
    : (options.downloads ?? places().downloads)
  await mkdir(folder, { recursive: true })
  const path = freeName(folder, name)
  const stage = join(cache, 'export', experiment)
  await exportTurn()(async () => {
    try {
      await rm(stage, { recursive: true, force: true })
      await pack(await fillStage(stage, experiment), path)
    } catch (error) {
      await rm(path, { force: true })
      throw error
    } finally {
      await rm(stage, { recursive: true, force: true })
    }
  })

  const { size: bytes } = await stat(path)
  const where = to || 'Downloads'
  const line = `Exported as a zip: ${basename(path)} in ${where} · ${bytesWords(bytes)}`
  mark(experiment, 'lab.line', line, { exported: path })
  log(`lab: ${experiment}: exported as ${path}`)
  return { path, bytes, line }
}

/**
 * Gathers what goes into the zip, as second names of the files themselves; gives its folder. A run may
 * have left a link to any file of the person’s, and `zip` would pack that one.
 */
async function fillStage(stage: string, experiment: string): Promise<string> {
  const pile = pileFor(experiment)
  refuseLink(pile)
  const folder = join(stage, basename(pile))
  await mkdir(stage, { recursive: true })
  await linkTree(pile, folder, lab().closed)
  for (const name of OWN) await rm(join(folder, name), { recursive: true, force: true })
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  for (const entry of entries) {
    if (!entry.isSymbolicLink() && entry.name !== '.DS_Store') continue
    await rm(join(entry.parentPath, entry.name), { recursive: true, force: true })
  }

  const record = recordOf(pile)
  for (const name of record === pile ? [] : OF_RECORD) {
    const [from, to] = [join(record, name), join(folder, name)]
    if (!existsSync(from)) continue
    // The place may have a folder of that name, too.
    if (existsSync(to)) await cp(from, to, { recursive: true })
    else await linkTree(from, to, lab().closed)
  }
  // Written as a new file: one of that name in the place stays as it is.
  const title = readQuestion(pile)?.title || experiment
  diskFiles(folder).writeBytes('SHELF.md', shelfMd(experiment, pile, title))
  return folder
}

/** Packs the folder beside the path, where the zip stands only when it is whole. */
async function pack(folder: string, path: string) {
  const part = `${path}.part`
  await rm(part, { force: true })
  try {
    const { code, out, err } = await runProcess(
      'zip',
      ['-r', '-X', '-q', part, `./${basename(folder)}`],
      { cwd: join(folder, '..'), env: cleanEnv(), timeoutMs: MOST_WAIT, signal: lab().closed },
    )
    if (code !== 0) {
      throw new TessaryError('The zip couldn’t be made.', { detail: err.trim() || out.trim() })
    }
    await rename(part, path)
  } finally {
    await rm(part, { force: true })
  }
}
