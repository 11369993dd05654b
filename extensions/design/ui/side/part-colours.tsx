import type { DesignDetail } from '../../engine/types/views.ts'
import { Colour } from '../system/colour.tsx'
import type { OpenDesign } from '../views.ts'

/** The design’s colours that a component uses. A change shows everywhere. */
export function PartColours(props: { design: DesignDetail; names: string[]; open: OpenDesign }) {
  const { design, names, open } = props
  const colours = design.system.colours.filter(({ name }) => names.includes(name))
  if (colours.length === 0) return
  return (
    <div className="design-colours">
      {colours.map((colour) => (
        <Colour key={colour.name} colour={colour} open={open} />
      ))}
      <p className="design-quiet">A change of these shows on every screen.</p>
    </div>
  )
}
