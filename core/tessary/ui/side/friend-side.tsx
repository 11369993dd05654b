import { Label, type Reading } from '#packages/ui'
import { nameOf } from '../people/talks.ts'
import type { Friend, TessaryView } from '../views.ts'

export function FriendSide(props: {
  friend: Friend
  reading: Reading<TessaryView>
  go(route: string): void
}) {
  return <Label>{nameOf(props.friend)}</Label>
}
