import { TessaryError } from '#packages/contracts'
import { within } from '#packages/os'
import { wallPath } from './sandbox-way.ts'
import type { WallSpec } from './types.ts'

/*
 * Linux’s wall shuts everything that isn’t named, so that each program needs the places of the
 * system itself as well.
 */

const SYSTEM_PROGRAMS = ['/usr', '/bin', '/sbin', '/lib', '/lib64']

const SYSTEM_READS = [
  '/proc',
  '/etc/ld.so.cache',
  '/etc/ld.so.conf',
  '/etc/ld.so.conf.d',
  '/etc/ssl',
  '/etc/ca-certificates',
  '/etc/localtime',
  '/etc/timezone',
  '/etc/alternatives',
  '/etc/nsswitch.conf',
  '/etc/host.conf',
  '/etc/hosts',
  '/etc/resolv.conf',
  '/etc/gai.conf',
  '/etc/mime.types',
  '/etc/gitconfig',
  '/dev/random',
  '/dev/urandom',
]

const SYSTEM_WRITES = ['/dev/null', '/dev/zero', '/dev/full', '/dev/tty']

/**
 * The kernel starts every other program through one of these. Asked by hand, they start what may
 * only be read, too: a list of programs keeps out accidents, and the wall holds for all of them.
 */
const LOADERS = ['/lib/ld-linux-aarch64.so.1', '/lib64/ld-linux-x86-64.so.2']

/**
 * The command behind Linux’s wall; throws (403) on a wall that Linux can’t hold. `what` is the
 * walled thing in that refusal: “a script”.
 */
export function landlockOf(
  cmd: string,
  args: string[],
  wall: WallSpec,
  what: string,
  helper: string = wallPath(),
): { cmd: string; args: string[] } {
  const { write, read, frozen = [], programs } = wall
  if (!wall.allowNet && wall.hosts?.length) {
    throw cant('let a run reach only this computer’s own addresses', what)
  }
  if (frozen.some((path) => write.some((folder) => within(path, folder)))) {
    throw cant('keep a place read only inside one a run may write', what)
  }

  const reads = programs ? [...SYSTEM_PROGRAMS, ...SYSTEM_READS, ...read] : SYSTEM_READS
  const runs = programs ? [...programs, ...LOADERS] : [...SYSTEM_PROGRAMS, ...read, ...write]
  return {
    cmd: helper,
    args: [
      ...flagged('--read', reads),
      ...flagged('--run', runs),
      ...flagged('--write', [...write, ...SYSTEM_WRITES]),
      ...(wall.allowNet ? ['--net'] : []),
      ...(wall.noPort ? ['--no-port'] : []),
      ...(wall.alone ? ['--alone'] : []),
      ...(wall.keepModes ? ['--keep-modes'] : []),
      ...(wall.memory ? ['--memory', `${wall.memory}`] : []),
      ...(wall.pipe ? ['--pipe'] : []),
      '--',
      cmd,
      ...args,
    ],
  }
}

function flagged(flag: string, paths: string[]) {
  return [...new Set(paths)].flatMap((path) => [flag, path])
}

function cant(why: string, what: string) {
  return new TessaryError(
    `This device’s sandbox can’t ${why}: ${what} runs only inside one that can.`,
    { status: 403 },
  )
}
