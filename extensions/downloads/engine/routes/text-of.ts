/** A field of what the window sent that is to be a text. */
export function textOf(field: unknown): string {
  return typeof field === 'string' ? field : ''
}
