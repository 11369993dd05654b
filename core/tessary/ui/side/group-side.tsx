import { Label, type Reading } from '#packages/ui'
import type { Group, TessaryView } from '../views.ts'

export function GroupSide(props: {
  group: Group
  view: TessaryView
  reading: Reading<TessaryView>
  go(route: string): void
}) {
  return <Label>{props.group.name}</Label>
}
