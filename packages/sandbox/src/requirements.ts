import { badInput } from '#packages/contracts'

/*
 * A requirement is one line of a requirements list: a package’s name, maybe with extras, a
 * version rule and conditions. The same one can be written in many ways; sets of them are told
 * apart by their normal forms.
 */

/** The wanted requirements in normal form, each once, sorted. */
export function requirementsOf(want: string[]): string[] {
  return [...new Set(want.map(normalForm).filter(Boolean))].sort()
}

/** Empty for a blank one. */
export function normalForm(requirement: string): string {
  if (isAddress(requirement)) return requirement.trim()
  const [, rule = '', rest = ''] = /^([^;@]*)(.*)$/s.exec(requirement) ?? []
  const name = /^[a-z0-9._-]+/
  const plain = rule.replace(/\s+/g, '').toLowerCase()
  // Addresses and conditions keep their case and their blanks.
  const tail = rest.trim().replace(/\s+/g, ' ')
  return plain.replace(name, (text) => text.replace(/[._-]+/g, '-')) + tail
}

/** The name alone, in normal form; of an address all of it. */
export function packageOf(requirement: string): string {
  if (isAddress(requirement)) return requirement.trim()
  return normalForm(requirement.trim().split(/[\s=<>!~;[(@]/, 1)[0] ?? '')
}

/**
 * Refuses what uv would read as an option, or as several lines: agents choose packages, and an
 * option can name another index or a file to read. Two names in one would become a third.
 */
export function checkRequirements(want: string[]): void {
  const wrong = want.find(
    (requirement) => /^\s*-|[\r\n]/.test(requirement) || holdsTwoWords(requirement),
  )
  if (wrong !== undefined) throw badInput(`This isn’t a package: ${JSON.stringify(wrong)}.`)
}

function holdsTwoWords(requirement: string) {
  const [rule = ''] = requirement.split(/[;@]/, 1)
  return !isAddress(requirement) && /[\w.*\])]\s+\w/.test(rule)
}

/** "https://…", "git+ssh://…" and paths name a package’s files, in letters that count. */
function isAddress(requirement: string) {
  return /^\s*([a-z][a-z\d+.-]*:\/\/|[.~]*[\\/])/i.test(requirement)
}
