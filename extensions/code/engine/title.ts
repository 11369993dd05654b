import { short } from '#packages/helpers'

/** A session’s title, from the words that it begins with. */
export function titleOf(request: string): string {
  return short(request, 60)
}
