import { badInput } from '#packages/contracts'

const LONGEST = 64
/** Letters of scripts that know no upper case count as lower case. */
const WORD = '[\\p{Ll}\\p{Lo}\\p{Nd}]'
const NAME = new RegExp(`^${WORD}+(?:-${WORD}+)*$`, 'u')

/** The name as it is kept; refuses one that is none, with one like it that would do. */
export function checkedWorkflowName(given: string): string {
  const name = String(given).normalize('NFC').trim()
  if (isName(name)) return name
  const like = suggested(name)
  throw badInput(
    `"${given}" cannot be a workflow's name: use lowercase letters, digits and single dashes between them, up to ${LONGEST} characters${isName(like) ? `, like "${like}"` : ''}.`,
  )
}

function isName(name: string): boolean {
  return name.length <= LONGEST && NAME.test(name)
}

function suggested(name: string): string {
  const dashed = name.toLowerCase().replace(new RegExp(`[^${WORD.slice(1, -1)}]+`, 'gu'), '-')
  return dashed.replace(/^-/, '').slice(0, LONGEST).replace(/-$/, '')
}
