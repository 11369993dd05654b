import { Press } from '#packages/ui'
import type { ThreadPresses } from './presses.ts'
import type { StageShown } from './stage.ts'
import { TileOf } from './tile-list.tsx'

/** Variations, of which the person takes one. */
export function Picks(props: {
  work: string
  picks: StageShown['picks']
  act?: ThreadPresses['act']
}) {
  const { work, picks, act } = props
  if (picks.length === 0) return
  return (
    <ul className="c-tiles">
      {picks.map(({ line, failed, ...tile }) => (
        <li key={tile.key}>
          <TileOf tile={{ ...tile, name: line }} />
          {failed ? (
            <small className="c-wrong">Couldn’t be drawn</small>
          ) : (
            act && <Press kind="sm" label="Pick this one" onPress={() => act(work, tile.key)} />
          )}
        </li>
      ))}
    </ul>
  )
}
