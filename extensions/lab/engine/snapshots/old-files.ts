import {
  constants,
  copyFileSync,
  linkSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readlinkSync,
  symlinkSync,
  utimesSync,
} from 'node:fs'
import { basename, dirname, join } from 'node:path'

/** All files and links below a folder, as paths from there with "/". Throws when one can’t be read. */
export function filesUnder(folder: string, start = ''): string[] {
  return readdirSync(join(folder, start), { withFileTypes: true }).flatMap((entry) => {
    const path = start ? `${start}/${entry.name}` : entry.name
    if (entry.isDirectory()) return filesUnder(folder, path)
    return entry.isFile() || entry.isSymbolicLink() ? path : []
  })
}

/** What of an old experiment goes to its record. All else is the person’s. */
const OWN = ['.lab', 'runs', '.git', 'results']

/** Where a file of an old experiment goes; undefined for what is left behind. */
export function whereTo(path: string): 'record' | 'place' | undefined {
  const [top = ''] = path.split('/')
  if (basename(path) === '.DS_Store') return undefined
  if (OWN.includes(top)) return 'record'
  return top === 'in' && path.endsWith('.origin.json') ? 'record' : 'place'
}

/** Gives a file a second name, or copies it where the disk has none. A link is made anew. */
export function linkFile(from: string, to: string) {
  mkdirSync(dirname(to), { recursive: true })
  const entry = lstatSync(from)
  if (entry.isSymbolicLink()) {
    symlinkSync(readlinkSync(from), to)
    return
  }
  try {
    linkSync(from, to)
  } catch {
    copyFileSync(from, to, constants.COPYFILE_EXCL)
    // Git and the big files’ hashes go by it.
    utimesSync(to, entry.atime, entry.mtime)
  }
}
