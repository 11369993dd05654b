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
  pinned: Identity[]
  others: Identity[]
  /** The setup, once the pins have changed. */
  onPins(setup: Setup): void
}

/** The extensions that aren’t on the rail, to open or to pin there. */
export function More(props: MoreProps) {
  return (
    <Drop label="More" face={<Mark mark={MARKS.MORE} size={20} />}>
      {(close) => <Extensions {...props} close={close} />}
    </Drop>
  )
}

function Extensions({ pinned, others, onPins, close }: MoreProps & { close(): void }) {
  const { press, busy, problem } = usePress()
  const groups = Map.groupBy(others, ({ group }) => group)

  async function changePins(change: (pins: string[]) => string[]) {
    const { pins } = await read<Setup>('/setup')
    onPins(await request<Setup>('PUT', '/setup', { pins: change(pins) }))
  }
  const pin = (id: string) => changePins((pins) => [...pins.filter((other) => other !== id), id])
  const unpin = (id: string) => changePins((pins) => pins.filter((other) => other !== id))

  const rows = (extensions: Identity[], label: string, act: (id: string) => Promise<void>) => (
    <List>
      {extensions.map(({ id, name, what, logo }) => (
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
            <Btn kind="sm" on={!busy} onClick={() => press(() => act(id))}>
              {label}
            </Btn>
          }
        />
      ))}
    </List>
  )

  return (
    <div className="w-more">
      {[...groups].map(([group, extensions]) => (
        <section key={group}>
          <Label>{group}</Label>
          {rows(extensions, 'Pin', pin)}
        </section>
      ))}
      {pinned.length > 0 && (
        <section>
          <Label>On the rail</Label>
          {rows(pinned, 'Unpin', unpin)}
        </section>
      )}
      <Failed problem={problem} />
    </div>
  )
}
