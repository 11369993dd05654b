import { go, Label, List, Logo, Row, when } from '#packages/ui'

interface Place {
  id: string
  title: string
  open: string
  app?: string
  line?: string
  at?: number
}

/** Places elsewhere in the window; without any, nothing. */
export function Places({ label, places }: { label: string; places: readonly Place[] }) {
  if (places.length === 0) return null
  return (
    <section className="spaces-beside" aria-label={label}>
      <Label>{label}</Label>
      <List label={label}>
        {places.map(({ id, title, open, app, line, at }) => (
          <Row
            key={id}
            title={title}
            line={line}
            mark={app && <Logo id={app} size={14} />}
            note={at && when(at)}
            onClick={() => go(open)}
          />
        ))}
      </List>
    </section>
  )
}
