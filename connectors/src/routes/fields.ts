/* Fields of a request’s body. One of the wrong type counts as absent. */

export function textIn(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}

/** Each entry as a text. */
export function textsIn(value: unknown): string[] | undefined {
  return Array.isArray(value) ? value.map((entry) => String(entry ?? '')) : undefined
}
