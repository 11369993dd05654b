import type { MadeItem } from '#packages/parts/src/chat/index.ts'
import { Label, List, Logo, MARKS, MarkBtn, Row, source, useReach, when } from '#packages/ui'

/** What a chat made, the newest first. A press leads to where the thread shows it. */
export function MadeHere({ things }: { things: readonly MadeItem[] }) {
  const { go } = useReach()
  return (
    <section className="chat-made">
      <Label aside={things.length}>Made here</Label>
      <List label="Made here">
        {things.map(({ id, name, kind, app, at, open, src, shown }) => (
          <Row
            key={id}
            title={name}
            line={kind}
            note={when(at)}
            mark={src ? <img src={source(src)} alt="" loading="lazy" /> : <Logo id={app} />}
            onClick={() => bringIntoSight(shown) || go(open)}
            aside={<MarkBtn mark={MARKS.OPEN} label={`Open “${name}”`} onClick={() => go(open)} />}
          />
        ))}
      </List>
    </section>
  )
}

/** False when the thread doesn’t show it. */
function bringIntoSight(shown: string | undefined): boolean {
  const item = shown && document.querySelector(`main [data-shown="${CSS.escape(shown)}"]`)
  if (item) item.scrollIntoView({ block: 'center' })
  return Boolean(item)
}
