import { lstat } from 'node:fs/promises'
import { basename } from 'node:path'
import { missing, TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { client } from '../client/index.ts'

const WAIT_MS = 60_000
const DETAIL_LETTERS = 300

/** Finder moves them, so that it can put them back where they were. */
const SCRIPT = [
  'on run argv',
  'set out to {}',
  'repeat with p in argv',
  'set end of out to ((POSIX file (p as text)) as alias)',
  'end repeat',
  'tell application "Finder" to delete out',
  'end run',
]

/** Moves all files to the Trash, or none when one isn’t there. */
export async function trashFiles(files: string[], platform: string = process.platform) {
  for (const file of files) {
    const isThere = await lstat(file).catch(() => undefined)
    if (!isThere) throw missing(`There is no file ${basename(file)}.`)
  }
  const { trash, computer } = platformWords(platform)
  if (platform !== 'darwin') {
    throw new TessaryError(`Moving files to ${trash} isn’t on this ${computer} yet.`, {
      status: 501,
    })
  }
  const args = [...SCRIPT.flatMap((line) => ['-e', line]), ...files]
  const { code, err } = await client.run('osascript', args, { timeout: WAIT_MS })
  if (code === 0) return
  throw new TessaryError('Finder didn’t move them to the Trash.', {
    fix: 'Allow The Tessary to control Finder in System Settings › Privacy & Security › Automation.',
    detail: err.slice(0, DETAIL_LETTERS),
  })
}
