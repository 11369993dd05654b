import { Logo, MARKS, Mark } from '#packages/ui'

/** The mark of a service or of where models run; a server of one’s own has none. */
export function AccountLogo({ id, size }: { id: string; size?: number }) {
  return id === 'endpoint' ? (
    <Mark mark={MARKS.COMPUTE} size={size} />
  ) : (
    <Logo id={id} size={size} />
  )
}
