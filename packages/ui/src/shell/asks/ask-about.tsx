import type { Ask } from '#packages/contracts'
import { readCard } from './card-facts.ts'

/** What a yes would do, as a whole: the words that go, whom it is about, and its facts. */
export function AskAbout({ ask, isEditing }: { ask: Ask; isEditing: boolean }) {
  const { quote, face, warn } = ask
  const { title, text, facts } = readCard(ask.card)
  const all = [...facts, ...(ask.facts ?? [])]
  return (
    <>
      {face && <Face face={face} />}
      {quote?.text && !isEditing && (
        <Quote head={quote.where ? `${quote.who}, to ${quote.where}` : quote.who}>
          {quote.text}
        </Quote>
      )}
      {(title || text) && <Quote head={title}>{text}</Quote>}
      {all.length > 0 && (
        <dl className="k-facts">
          {all.map(({ label, value }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two facts may read the same
            <div key={at}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {typeof warn === 'string' && <p className="w-ask-warn">{warn}</p>}
    </>
  )
}

function Quote({ head, children }: { head?: string; children?: string }) {
  return (
    <blockquote>
      {head && <small>{head}</small>}
      {children && <p>{children}</p>}
    </blockquote>
  )
}

function Face({ face: { name, handle, pic } }: { face: NonNullable<Ask['face']> }) {
  const at = handle && `@${handle}`
  return (
    <div className="w-ask-face">
      {pic?.startsWith('data:image/') && <img src={pic} alt="" />}
      <span>{name}</span>
      {at && at !== name && <small>{at}</small>}
    </div>
  )
}
