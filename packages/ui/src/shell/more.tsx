import type { Identity, Setup } from '#packages/engine'
import { read, request } from '../api/door.ts'
import { go } from '../api/place.ts'
import { Btn } from '../kit/btn.tsx'
import { Drop } from '../kit/drop.tsx'
import { Failed } from '../kit/failed.tsx'
import { Glyph } from '../kit/glyph.tsx'
import { Label } from '../kit/label.tsx'
import { List } from '../kit/list.tsx'
import { Mark } from '../kit/mark.tsx'
import { Row } from '../kit/row.tsx'
import { usePress } from '../kit/use-press.ts'
import { MARKS } from './mark.ts'

interface MoreProps {
  extensions: Identity[]
  pins: string[]
  /** The setup, once the pins have changed. */
  onPins(setup: Setup): void
}

/** The extensions that aren’t always on the rail, to open or to pin there. */
export function More(props: MoreProps) {
  return (
    <Drop label="More" face={<Mark mark={MARKS.MORE} size={20} />}>
      {(close) => <Extensions {...props} close={close} />}
    </Drop>
  )
}

function Extensions({ extensions, pins, onPins, close }: MoreProps & { close(): void }) {
  const { press, problem } = usePress()

  async function pinOrNot(id: string) {
    const isPinned = pins.includes(id)
    const others = (await read<Setup>('/setup')).pins.filter((pin) => pin !== id)
    onPins(await request('PUT', '/setup', { pins: isPinned ? others : [...others, id] }))
  }

  return (
    <div className="w-more">
      {[...Map.groupBy(extensions, ({ group }) => group)].map(([group, members]) => (
        <section key={group}>
          <Label>{group}</Label>
          <List>
            {members.map(({ id, name, what, logo }) => (
              <Row
                key={id}
                title={name}
                line={what}
                mark={<Glyph logo={logo} size={20} />}
                onClick={() => {
                  close()
                  go(`#/${id}`)
                }}
                aside={
                  <Btn kind="sm" onClick={() => press(() => pinOrNot(id))}>
                    {pins.includes(id) ? 'Unpin' : 'Pin'}
                  </Btn>
                }
              />
            ))}
          </List>
        </section>
      ))}
      <Failed problem={problem} />
    </div>
  )
}
