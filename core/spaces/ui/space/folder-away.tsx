import { Btn } from '#packages/ui'
import type { SpaceView } from '../../engine/types.ts'

/** Why a space can’t be changed now, and shows no automations. What is known of it stays below. */
export function FolderAway({ space, again }: { space: SpaceView; again(): void }) {
  if (!space.away) return
  return (
    <section className="spaces-away" aria-label="Its folder is away">
      <div>
        <h2>{space.name}’s folder isn’t there now.</h2>
        <p>
          Its drive may be unplugged, or it was moved. Until it is back, its automations wait and
          nothing here can be changed. If you deleted it, the space goes when The Tessary starts
          again.
        </p>
      </div>
      <Btn onClick={again}>Look again</Btn>
    </section>
  )
}
