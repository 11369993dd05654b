import type { Way } from '#packages/engine'

export type Look = NonNullable<Way['look']>

export function bearer(key = '') {
  return { authorization: `Bearer ${key}` }
}

/** An answer that only tells more: without it the key is good all the same. */
export async function optional<Answer>(asked: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await asked
  } catch {
    return undefined
  }
}

/** "1 page", "2 pages", and "100+ pages" from the most on that a service lists at once. */
export function counted(n: number, one: string, most = Number.POSITIVE_INFINITY) {
  return `${n < most ? n : `${most}+`} ${n === 1 ? one : `${one}s`}`
}

/** Undefined without anything to count. */
export function weSee(list: unknown, one: string, most?: number) {
  return Array.isArray(list) ? `We can see ${counted(list.length, one, most)}.` : undefined
}

/** The host in an address as people type it, in nothing but the letters that a host may have. */
export function hostIn(typed = '') {
  const text = typed.trim().toLowerCase()
  return text.replace(/^[a-z]+:\/\//, '').split(/[^a-z0-9.:-]/, 1)[0] ?? ''
}
