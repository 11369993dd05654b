import { execFileSync } from 'node:child_process'
import { mkdirSync, symlinkSync } from 'node:fs'
import { dirname, join } from 'node:path'

const PROGRAMS = { '/usr/local/bin/node': process.execPath, '/bin/sh': '/bin/sh' }

/**
 * Packs what a machine’s image needs below it, in place of what its own build downloads: this
 * computer’s Node and shell with their libraries, and the wall. Answers the archive.
 */
export function packMachineBase(folder: string, wall: string): string {
  const files = new Map(Object.entries(PROGRAMS))
  for (const program of Object.values(PROGRAMS)) {
    const libraries = execFileSync('ldd', [program], { encoding: 'utf8' })
    for (const [path] of libraries.matchAll(/\/\S+(?= \()/g)) files.set(path, path)
  }
  for (const [place, file] of files) {
    mkdirSync(join(folder, dirname(place)), { recursive: true })
    symlinkSync(file, join(folder, place))
  }
  symlinkSync(dirname(wall), join(folder, 'usr/local/libexec'))
  mkdirSync(join(folder, 'tmp'))
  const archive = `${folder}.tar`
  // With what the links lead to.
  execFileSync('tar', ['-chf', archive, '-C', folder, '.'])
  return archive
}
