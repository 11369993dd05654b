import './github.css'
import { Message, type ServiceViewProps } from '#packages/parts/src/message/index.ts'
import { Pill } from '#packages/ui'
import { Beside } from './beside.tsx'
import { Entries } from './entries.tsx'
import { Presses } from './presses.tsx'
import { Pull } from './pull.tsx'
import type { SubjectShown } from './subject-shown.ts'

const TONES = { open: 'ok', merged: 'info', closed: 'dim', draft: 'dim' } as const

/** An issue or a pull request with what was said and done in it. */
export default function GitHubSubject({ view, press }: ServiceViewProps) {
  const subject = view as SubjectShown
  const { repo, number, title, author, state, closedAs, body, opened, entries } = subject
  return (
    <section className="github-subject">
      <header>
        <h1>
          {title} <small>#{number}</small>
        </h1>
        <p>
          <Pill tone={TONES[state] ?? 'dim'}>{closedAs ? `${state}, ${closedAs}` : state}</Pill>
          <span>{repo}</span>
          {subject.base && (
            <span>
              {subject.head} → {subject.base}
            </span>
          )}
        </p>
      </header>
      <Beside subject={subject} />
      <Presses subject={subject} press={press} />
      <div>
        <Message message={{ who: author, at: opened, text: body }} />
        <Entries entries={entries} />
      </div>
      <Pull subject={subject} />
    </section>
  )
}
