import { short } from '#packages/helpers'

/** A session’s title, from the words that it begins with: what is given along stands below them. */
export function titleOf(request: string): string {
  const [first = ''] = request.trim().split(/\n\s*\n/, 1)
  return short(first, 60)
}
