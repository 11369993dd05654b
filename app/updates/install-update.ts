import { rmSync } from 'node:fs'
import { isStill } from './get-file.ts'
import type { InstalledUpdate, StagedUpdate, UpdateShell } from './types.ts'

export interface InstallOptions {
  /** The process that has to end before its bundle is replaced. */
  pid: number
  /** A new bundle is opened once it is in place. */
  relaunch: boolean
  shell: UpdateShell
}

/** Installs a Debian package at once; a Mac’s bundle is put in place as soon as this app has ended. */
export async function installUpdate(
  staged: StagedUpdate,
  { pid, relaunch, shell }: InstallOptions,
): Promise<InstalledUpdate> {
  if (staged.way === 'swap') {
    const { plan, fresh } = staged
    const { bundle, aside, trashTo, stage } = plan
    const places = [bundle, fresh, aside, trashTo, stage]
    shell.detach('/bin/sh', ['-c', SWAP, 'swap', String(pid), ...places, relaunch ? 'open' : ''])
    return { ok: true }
  }

  const { file, dir, proof } = staged
  // It was proven when it came, which may be hours ago.
  const isProven = await isStill(file, proof)
  const { code, err } = isProven
    ? await shell.run('pkexec', ['/usr/bin/dpkg', '-i', file])
    : { code: 1, err: '' }
  const why = isProven ? reasonOf(code) : 'mismatch'
  // Those two can be tried again.
  if (why !== 'password' && why !== 'refused') rmSync(dir, { recursive: true, force: true })
  return why ? { ok: false, why, err: lastLine(err) } : { ok: true }
}

/** https://www.freedesktop.org/software/polkit/docs/latest/pkexec.1.html */
function reasonOf(code: number) {
  if (code === 0) return undefined
  if (code === 126) return 'password'
  if (code === 127) return 'refused'
  return `dpkg ended with ${code}`
}

function lastLine(text: string) {
  return text.trim().split('\n').at(-1) ?? ''
}

/**
 * The old bundle comes back when the new one can’t take its place. It stays in the stage when the
 * Trash doesn’t take it.
 */
const SWAP = `
pid=$1 bundle=$2 fresh=$3 aside=$4 trash=$5 stage=$6 open=$7
while kill -0 "$pid" 2>/dev/null; do sleep 0.2; done
mkdir -p "\${aside%/*}" "\${trash%/*}"
if mv "$bundle" "$aside"; then
  if mv "$fresh" "$bundle"; then
    mv "$aside" "$trash" && rm -rf "$stage"
  else
    mv "$aside" "$bundle"
  fi
fi
[ -z "$open" ] || open "$bundle"
`
