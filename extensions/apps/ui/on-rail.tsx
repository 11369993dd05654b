import { call, Glyph, go, Label, List, MARKS, Mark, Menu, Row, tell, useKnown } from '#packages/ui'
import { placeOf } from './places.ts'
import { usePins } from './views.ts'

/** What the person pinned, in the rail’s order, which is changed here. */
export function OnRail({ at }: { at?: string }) {
  const extensions = useKnown()?.extensions ?? []
  const pins = usePins() ?? []
  const pinned = pins.flatMap(
    (pin) => extensions.find(({ id, rail }) => id === pin && rail === 'pinnable') ?? [],
  )
  if (pinned.length === 0) return
  return (
    <>
      <Label>On your rail</Label>
      <List label="On your rail">
        {pinned.map(({ id, name, logo }, n) => (
          <Row
            key={id}
            title={name}
            mark={<Glyph logo={logo} />}
            on={id === at}
            onClick={() => go(placeOf(id))}
            aside={<RailMenu id={id} name={name} place={n + 1} last={pinned.length} />}
          />
        ))}
      </List>
    </>
  )
}

function RailMenu(props: { id: string; name: string; place: number; last: number }) {
  const { id, name, place, last } = props
  const change = (action: string, position?: number) =>
    void tell(call('apps.rail', { action, app: id, ...(position && { position }) }))
  return (
    <Menu
      label={`${name} on the rail`}
      items={[
        {
          label: 'Move up',
          off: place === 1 ? 'It is the first.' : undefined,
          onClick: () => change('move', place - 1),
        },
        {
          label: 'Move down',
          off: place === last ? 'It is the last.' : undefined,
          onClick: () => change('move', place + 1),
        },
        { label: 'Take off the rail', onClick: () => change('unpin') },
      ]}
    >
      <Mark mark={MARKS.MORE} size={14} />
    </Menu>
  )
}
