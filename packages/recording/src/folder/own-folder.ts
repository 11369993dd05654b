import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * A temporary folder of this process. Those of killed ones are removed first: what helpers said lies in
 * them as it was, keys and names too.
 */
export function ownFolder(kind: 'recording' | 'player'): string {
  const lead = `tessary-${kind}-`
  for (const name of readdirSync(tmpdir())) {
    const [, pid] = name.startsWith(lead) ? (/^(\d+)-/.exec(name.slice(lead.length)) ?? []) : []
    if (pid === undefined || isRunning(Number(pid))) continue
    try {
      rmSync(join(tmpdir(), name), { recursive: true, force: true })
    } catch {
      // It is another person’s.
    }
  }
  return mkdtempSync(join(tmpdir(), `${lead}${process.pid}-`))
}

/** Also when it is another person’s. */
export function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}
