import { appendFileSync, mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** Writes into the person’s `config.toml` that a folder is trusted, for every Codex from then on. */
export function trustFolder(folder: string) {
  // Never the real one of whoever runs the tests.
  const home = process.env.CODEX_HOME || join(dirname(process.argv[2] ?? ''), '.codex')
  mkdirSync(home, { recursive: true })
  const lines = [`[projects.${JSON.stringify(folder)}]`, 'trust_level = "trusted"', '']
  appendFileSync(join(home, 'config.toml'), lines.join('\n'))
}
