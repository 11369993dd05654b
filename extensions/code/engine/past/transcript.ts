import { join } from 'node:path'
import { type HelperId, isSessionId, recordOf } from '#packages/helpers'
import type { SessionItem } from '../types.ts'
import { claudeItems } from './claude-items.ts'
import { codexItems } from './codex-items.ts'
import { linesOf } from './lines.ts'
import { claudeFolder } from './places.ts'
import { codexFile } from './session-files.ts'

/** How many of Codex’s latest sessions can be read. */
const LATEST = 2_000

/** A session that a helper kept itself, as its screen draws it. */
export async function transcript(
  helper: HelperId,
  id: string,
  folder: string,
  env: NodeJS.ProcessEnv,
): Promise<SessionItem[]> {
  // It is made part of a file’s name.
  if (!isSessionId(id)) return []
  const isCodex = helper === 'codex'
  const file = isCodex
    ? await codexFile(id, folder, env, LATEST)
    : join(await claudeFolder(folder, env), `${id}.jsonl`)
  if (!file) return []
  const { items, take } = isCodex ? codexItems(folder) : claudeItems(folder)
  for await (const { text } of linesOf(file)) {
    const line = recordOf(text)
    if (line) take(line)
  }
  return items
}
