import { useKnown } from '../api/known.ts'
import { Glyph } from './glyph.tsx'

/** The mark of an outside service, a model’s maker or an extension, by its logo id: "slack". */
export function Logo({ id, size = 16 }: { id: string; size?: number }) {
  const known = useKnown()
  const first = known?.logos[id]
  const logo = first?.same ? known?.logos[first.same] : first
  if (logo?.img) {
    return <img className="k-glyph" style={{ width: size, height: size }} src={logo.img} alt="" />
  }
  const drawn = logo?.svg ?? known?.extensions.find((extension) => extension.id === id)?.logo
  return <Glyph logo={drawn ?? ''} size={size} />
}
