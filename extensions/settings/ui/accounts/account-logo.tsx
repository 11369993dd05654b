import { Glyph, Logo, MARKS, Mark, useKnown } from '#packages/ui'

/** The mark of a service or of where models run; a server of one’s own has none. */
export function AccountLogo({ id, size }: { id: string; size?: number }) {
  const logo = useKnown()?.connectors.find((connector) => connector.id === id)?.logo
  if (logo) return <Glyph logo={logo} size={size} />
  if (id === 'endpoint') return <Mark mark={MARKS.COMPUTE} size={size} />
  return <Logo id={id} size={size} />
}
