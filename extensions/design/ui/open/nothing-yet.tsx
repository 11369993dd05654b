import { count } from '#packages/contracts'
import { Btn, Empty, go } from '#packages/ui'
import type { DesignDetail } from '../../engine/types/views.ts'
import { place } from '../places.ts'

/** A design without a screen. */
export function NothingYet({ design }: { design: DesignDetail }) {
  const { id, drawing, refs } = design
  return (
    <div className="design-scroll">
      {drawing ? (
        <Empty title="Its first screens are being drawn." />
      ) : (
        <Empty title="No screens yet." line="Say below what the first one is.">
          {refs.length > 0 && (
            <Btn onClick={() => go(place(id, 'pictures'))}>
              Draw from its {count(refs.length, 'picture')}
            </Btn>
          )}
        </Empty>
      )}
    </div>
  )
}
