import { constants, createWriteStream, fstatSync, linkSync, lstatSync, read, rmSync } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'

const readAt = promisify(read)
/** Bytes that are copied at a time. */
const PIECE = 1024 * 1024

const HOW = constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE

/**
 * Copies an open file, though its path may be another file’s by now. A program stays one, and where the disk
 * can, gigabytes take no time. Throws when something is there already.
 */
export async function copyOpenFile(
  { fd, path }: { fd: number; path: string },
  to: string,
  platform = process.platform,
) {
  // By its number Linux opens this very file again.
  if (platform === 'linux') return copyFile(`/proc/self/fd/${fd}`, to, HOW)
  // Others clone by a path alone: a second name of the file, which no run knows.
  const second = `${to}.original`
  if (isLinked(fd, path, second)) {
    return copyFile(second, to, HOW).finally(() => rmSync(second, { force: true }))
  }
  const mode = fstatSync(fd).mode & 0o777
  await pipeline(bytesIn(fd), createWriteStream(to, { flags: 'wx', mode }))
}

/** A read stream would close the file when the copy fails. */
async function* bytesIn(fd: number) {
  for (let at = 0; ; ) {
    const { bytesRead, buffer } = await readAt(fd, Buffer.alloc(PIECE), 0, PIECE, at)
    if (bytesRead === 0) return
    yield buffer.subarray(0, bytesRead)
    at += bytesRead
  }
}

/** Gives the open file a second name; false where that can’t be, and when the path is another file’s. */
function isLinked(fd: number, path: string, second: string): boolean {
  try {
    linkSync(path, second)
  } catch {
    return false
  }
  const [file, linked] = [fstatSync(fd, { bigint: true }), lstatSync(second, { bigint: true })]
  if (file.dev === linked.dev && file.ino === linked.ino) return true
  rmSync(second)
  return false
}
