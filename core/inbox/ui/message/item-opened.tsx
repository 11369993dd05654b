import { Head, type Reading } from '#packages/ui'
import type { ItemView } from '../../engine/types.ts'
import { placeWords } from '../place-words.ts'
import { ServiceLogo } from '../service-logo.tsx'
import { useOrigin } from '../use-item.ts'
import { Conversation } from './conversation.tsx'
import { ItemPresses } from './item-presses.tsx'
import { NextStep } from './next-step.tsx'
import { Reply } from './reply.tsx'
import { Standing } from './standing.tsx'

export interface OpenedProps {
  id: string
  view: ItemView
  reading: Reading<ItemView | null>
  go(route: string): void
}

/** A message with its conversation, and what the person can do with it. */
export function ItemOpened(props: OpenedProps) {
  const { id, view } = props
  const { item } = view
  const isMessage = item.kind === 'message'
  const origin = useOrigin(isMessage ? id : undefined)
  const place = origin.view?.chip.name ?? item.place
  return (
    <>
      <Head title={item.sender || item.title}>
        <span className="inbox-from">
          <ServiceLogo service={item.source} size={14} />
          <span>{placeWords(place, item.account, item.sender)}</span>
        </span>
      </Head>
      <div className="inbox-page narrow">
        <ItemPresses {...props} />
        <Standing {...props} />
        <Conversation view={view} origin={origin} />
        <NextStep {...props} />
      </div>
      {isMessage && !origin.view?.noReply && <Reply key={id} {...props} />}
    </>
  )
}
