import { memo } from 'react'
import { upperFirst } from '#packages/contracts'
import { FoundWords } from '#packages/parts/src/found-words/index.ts'
import { Carried, Faces } from '#packages/parts/src/message/index.ts'
import { Dot, MARKS, MarkBtn, Pill, when } from '#packages/ui'
import { rememberRow } from '../last-list.ts'
import { ServiceLogo } from '../service-logo.tsx'
import type { ShownRow } from './shown-row.ts'

const STATES: Partial<Record<ShownRow['state'], string>> = {
  done: 'Done',
  snoozed: 'Snoozed',
  'not-important': 'Not important',
}

/** A conversation in a list: who, what, from where, and what it carries. */
export const RowLine = memo(function RowLine(props: {
  row: ShownRow
  /** Its place in the list. */
  at: number
  picked: boolean
  /** Words to mark in it. */
  query?: string
  /** Its Done was pressed. */
  going: boolean
  onPick(row: ShownRow, on: boolean): void
  onDone?(row: ShownRow): void
}) {
  const { row, picked, query = '', going, onPick, onDone } = props
  const { who, faces, title, line, service, place, attachments, state, messages } = row
  const files = attachments?.filter(({ pic }) => !pic) ?? []
  const pictures = attachments?.filter(({ pic }) => pic) ?? []
  return (
    <div className={`inbox-row ${row.fresh ? 'fresh' : ''} ${picked ? 'on' : ''}`}>
      <input
        type="checkbox"
        aria-label={`Pick “${title}”`}
        checked={picked}
        onChange={(event) => onPick(row, event.target.checked)}
      />
      <a className="inbox-row-open" href={row.open} onClick={() => rememberRow(row.id, props.at)}>
        {row.bot ? (
          <span className="p-faces inbox-row-bot">
            <ServiceLogo service={service} size={16} />
          </span>
        ) : (
          <Faces people={faces.slice(0, 2)} size={faces.length > 1 ? 16 : 24} />
        )}
        <span className="inbox-row-who">
          {row.fresh && <Dot tone="warn" />}
          <b>
            <FoundWords text={who} query={query} />
          </b>
          {messages !== undefined && (
            <small title={upperFirst(`${row.story ?? 'a conversation'} of ${messages} messages`)}>
              {messages}
            </small>
          )}
        </span>
        <span className="inbox-row-from">
          {place && (
            <>
              <ServiceLogo service={service} size={12} />
              <span>{place}</span>
            </>
          )}
        </span>
        <time dateTime={new Date(row.at).toISOString()}>{when(row.at)}</time>
        <span className="inbox-row-words">
          {row.mentionsYou && <Pill>Mentions you</Pill>}
          {STATES[state] && <Pill>{STATES[state]}</Pill>}
          <span>
            <span className="inbox-row-title">
              <FoundWords text={title} query={query} />
            </span>{' '}
            <FoundWords text={line.slice(0, 300)} query={query} />
          </span>
        </span>
      </a>
      {onDone && (
        <span className="inbox-row-end">
          <MarkBtn
            mark={MARKS.CHECK}
            label={`Done: ${title}`}
            on={!going}
            onClick={() => onDone(row)}
          />
        </span>
      )}
      {attachments && (
        <div className="inbox-row-carried">
          <Carried attachments={[...pictures.slice(0, 4), ...files.slice(0, 3)]} />
        </div>
      )}
    </div>
  )
})
