import { Btn, Failed, go, Pill, Press, request } from '#packages/ui'
import type { ItemView } from '../../engine/types.ts'
import { dayAndHour } from '../day-and-hour.ts'
import { addressAt, labelRoute } from '../places.ts'
import { pathOfItem } from '../use-item.ts'
import type { OpenedProps } from './item-opened.tsx'

const WORDS = { done: 'Done', snoozed: 'Snoozed', 'not-important': 'Not important' }
const URGENCY = { hours: 'Within hours', today: 'Today', whenever: 'Whenever you like' }

/** Why a message is here, where it stands, and a reply that couldn’t be sent. */
export function Standing({ id, view, reading }: OpenedProps) {
  const { state, until, error, reasons, sure, thing, item, folded, foryou } = view
  const { why, urgency, mentionsYou } = item
  // The first of them is often the one sentence itself.
  const others = reasons.filter((reason) => !why.startsWith(reason))
  const bring = async () => {
    reading.show(await request<ItemView | null>('POST', `${pathOfItem(id)}/undo`))
  }
  return (
    <>
      {state !== 'new' && (
        <p className="inbox-standing">
          <Pill>{WORDS[state]}</Pill>
          {until !== undefined && <span>until {dayAndHour(until)}</span>}
          <Press label="Bring back" kind="quiet sm" onPress={bring} />
        </p>
      )}
      {(folded || foryou?.why) && (
        <p className="inbox-standing">
          {folded && (
            <a href={addressAt(labelRoute(folded.label, folded.section ?? undefined))}>
              <Pill>{[folded.label, folded.section].filter(Boolean).join(' · ')}</Pill>
            </a>
          )}
          {foryou?.why && <span>{foryou.why}</span>}
        </p>
      )}
      {error && <Failed problem={{ line: 'Your reply wasn’t sent.', fix: error }} />}
      {(why || urgency || mentionsYou || others.length > 0) && (
        <p className="inbox-standing">
          {urgency && (
            <Pill tone={urgency === 'whenever' ? 'dim' : 'warn'}>{URGENCY[urgency]}</Pill>
          )}
          {mentionsYou && <Pill>Mentions you</Pill>}
          {why && <span>{why}</span>}
          {others.length > 0 && (
            <span title={sure > 0 ? `${Math.round(sure * 100)} % sure` : undefined}>
              {others.join(' · ')}
            </span>
          )}
        </p>
      )}
      {thing?.open && !thing.open.startsWith('#/inbox/') && (
        <Btn kind="sm" onClick={() => go(thing.open ?? '')}>
          {thing.title}
        </Btn>
      )}
    </>
  )
}
