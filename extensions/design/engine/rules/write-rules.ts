import { join } from 'node:path'
import { writeChanged } from '../folder/write-changed.ts'
import { RULES_FILE } from '../texts.ts'

/** Puts the rules where a drawer reads them; an edited copy is put back. */
export function writeRules(dir: string, rules: string) {
  writeChanged(join(dir, RULES_FILE), rules)
}
