import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { FILES } from '../folder/entries.ts'
import { keepFile } from '../normal/keep-file.ts'
import { keyOf } from '../normal/key-of.ts'
import { piecesOf } from '../normal/pieces-of.ts'
import { scrubValue } from '../normal/scrub.ts'
import type { NormaliseOptions, RecordedCall } from '../types/index.ts'

/** A key is tried before it is kept, and until then it was a word like any other. */
export function withoutLateSecrets(
  dir: string,
  calls: RecordedCall[],
  secrets: readonly string[],
): RecordedCall[] {
  if (secrets.length === 0) return calls
  const late: NormaliseOptions = { secrets }
  const files = cleanFiles(dir, late)
  const inJson = secrets.map((secret) => JSON.stringify(secret).slice(1, -1))
  const turns = new Map<string, number>()
  return calls.map((call) => {
    const json = JSON.stringify(call)
    const withFiles = json.replace(/"[\da-f]{64}"/g, (name) => files.get(name) ?? name)
    let clean: RecordedCall = withFiles === json ? call : JSON.parse(withFiles)
    if (inJson.some((secret) => json.includes(secret))) {
      // Its members alone: a word that somebody keeps may be the name of one.
      const { request, answer } = clean
      const members = { request: scrubValue(request, late), answer: scrubValue(answer, late) }
      clean = { ...clean, ...members } as RecordedCall
    }
    const key = keyOf(clean.request)
    const turn = (turns.get(key) ?? 0) + 1
    turns.set(key, turn)
    return { ...clean, key, turn }
  })
}

/** Answers what the cleaned ones are called now, old name to new, both in quotes. */
function cleanFiles(dir: string, late: NormaliseOptions): Map<string, string> {
  const renamed = new Map<string, string>()
  for (const name of namesIn(join(dir, FILES))) {
    const path = join(dir, FILES, name)
    const [first] = piecesOf(path)
    // No text holds a zero: videos aren’t read.
    if (!first || first.includes(0)) continue
    const bytes = readFileSync(path)
    if (!late.secrets?.some((secret) => bytes.includes(secret))) continue
    const clean = keepFile(dir, path, late)
    if (clean === name) continue
    rmSync(path)
    renamed.set(`"${name}"`, `"${clean}"`)
  }
  return renamed
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
