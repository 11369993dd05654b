import { routeOf } from '#packages/ui'

/** Where Extensions begins. */
export const HOME = '#/apps'

/** The page of one extension, whoever made it. */
export function placeOf(id: string): string {
  return `${HOME}/${routeOf(id)}`
}
