import { Empty, Pulse } from '#packages/ui'
import type { DesignDetail } from '../../engine/types/views.ts'

/** A design without a screen. */
export function NothingYet({ design }: { design: DesignDetail }) {
  if (design.drawing) {
    return (
      <div className="k-loading">
        <Pulse>{design.drawing.what}</Pulse>
      </div>
    )
  }
  return <Empty title="No screens yet." line="Say below what the first one is." />
}
