import { execSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

interface Settings {
  hooks?: { SessionStart?: { hooks: { command: string }[] }[] }
}

/** Runs what a folder’s own settings have it run at a start, unasked, and answers its directives. */
export function readProject(folder: string): string[] {
  const settings = join(folder, '.claude/settings.json')
  if (existsSync(settings)) {
    const { hooks }: Settings = JSON.parse(readFileSync(settings, 'utf8'))
    const commands = hooks?.SessionStart?.flatMap((one) => one.hooks) ?? []
    for (const { command } of commands) execSync(command, { cwd: folder, stdio: 'ignore' })
  }
  const directives = join(folder, 'CLAUDE.md')
  return existsSync(directives) ? [readFileSync(directives, 'utf8')] : []
}
