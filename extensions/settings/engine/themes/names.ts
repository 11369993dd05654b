import { TESSARY_THEME, type Theme } from '#packages/contracts'

/** Letters of a theme’s name. */
export const LONGEST = 60

/** An id made from a name that no theme of the list has. */
export function freeId(themes: readonly Pick<Theme, 'id'>[], name: string): string {
  const stem = name
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  const ids = new Set([TESSARY_THEME.id, ...themes.map(({ id }) => id)])
  return firstFree(
    stem || 'theme',
    (id) => !ids.has(id),
    (id, n) => `${id}-${n}`,
  )
}

/** The name, with a number behind it where a theme of the list has it. */
export function freeName(themes: readonly Pick<Theme, 'name'>[], name: string): string {
  const others = new Set([TESSARY_THEME, ...themes].map(({ name }) => name.toLowerCase()))
  return firstFree(
    name,
    (name) => !others.has(name.toLowerCase()),
    (name, n) => `${cut(name, LONGEST - ` ${n}`.length)} ${n}`,
  )
}

/** White space runs made one blank, and none at the ends. */
export function cleanName(name: unknown): string {
  return typeof name === 'string' ? name.trim().replace(/\s+/g, ' ') : ''
}

export function cut(name: string, most: number): string {
  return [...name].slice(0, most).join('').trimEnd()
}

function firstFree(
  name: string,
  isFree: (name: string) => boolean,
  numbered: (name: string, n: number) => string,
) {
  let free = name
  for (let n = 2; !isFree(free); n++) free = numbered(name, n)
  return free
}
