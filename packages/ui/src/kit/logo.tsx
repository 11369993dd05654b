import { useKnown } from '../api/known.ts'
import { MARKS } from '../shell/mark.ts'
import { Glyph } from './glyph.tsx'

/** What no maker or service stands behind: a server of the person’s, a model that nobody knows. */
const OWN: Readonly<Record<string, string>> = { endpoint: MARKS.COMPUTE, generic: MARKS.SPARKLES }

/** The mark of an outside service, a model’s maker or a workspace, by its logo id: "slack". */
export function Logo({ id, size = 16 }: { id: string; size?: number }) {
  const here = useKnown()
  const first = here?.logos[id]
  const logo = first?.same ? here?.logos[first.same] : first
  if (logo?.img) {
    return <img className="k-glyph" style={{ width: size, height: size }} src={logo.img} alt="" />
  }
  const own = [...(here?.extensions ?? []), ...(here?.connectors ?? [])]
  const drawing = logo?.svg ?? own.find((identity) => identity.id === id)?.logo
  return <Glyph logo={drawing ?? OWN[id] ?? ''} size={size} />
}
