import type { MadeItem } from '#packages/parts/src/chat/index.ts'
import { Label, List, Logo, MARKS, MarkBtn, Row, source, useReach, When } from '#packages/ui'

/** What a chat made, the newest first. A press leads to where the thread shows it. */
export function MadeHere({ things }: { things: readonly MadeItem[] }) {
  const { go } = useReach()
  return (
    <section className="chat-made">
      <Label aside={things.length}>Made here</Label>
      <List label="Made here">
        {things.map(({ id, name, kind, app, at, open, gone, src, shown }) => (
          <Row
            key={id}
            title={name}
            line={gone ? 'Not there any more' : kind}
            note={<When at={at} />}
            mark={src ? <img src={source(src)} alt="" loading="lazy" /> : <Logo id={app} />}
            onClick={() => bringIntoSight(shown, open) || (open && go(open))}
            aside={
              open && (
                <MarkBtn mark={MARKS.OPEN} label={`Open “${name}”`} onClick={() => go(open)} />
              )
            }
          />
        ))}
      </List>
    </section>
  )
}

/** False when the thread doesn’t show it. A long answer has it at its end. */
function bringIntoSight(shown: string | undefined, open: string | undefined): boolean {
  const item = shown && document.querySelector(`main [data-shown="${CSS.escape(shown)}"]`)
  if (!item) return false
  const links = [...item.querySelectorAll('a')]
  const thing = links.find((link) => link.getAttribute('href') === open) ?? item
  thing.scrollIntoView({ block: 'center' })
  return true
}
