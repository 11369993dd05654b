import { useState } from 'react'
import { Field, Loaded, Search, Select, useRead, useRested } from '#packages/ui'
import type { PickAnswer } from '../../engine/types.ts'
import { pathOf } from '../views.ts'
import { manyOf } from './many-of.ts'
import type { OfferProps } from './offer-page.tsx'
import { PickList } from './pick-list.tsx'

/** What a service lists or finds, each with a press that puts it into the space. */
export function PickRows({ group, offer, page, add }: OfferProps) {
  const { kind, other, pick } = offer
  const many = manyOf(offer)
  const { accounts = [] } = group
  const [words, setWords] = useState('')
  const [others, setOthers] = useState('')
  const [account, setAccount] = useState(accounts[0]?.id ?? '')
  const searches = pick === 'search'
  const query = new URLSearchParams({
    words: useRested(searches ? words : ''),
    other: useRested(others),
    account,
  })
  const reading = useRead<PickAnswer>(`${pathOf(page.space.id, 'offers', kind)}?${query}`)
  const isHere = (address: string, by?: string) =>
    page.sources.some(
      (source) =>
        source.kind === kind && source.address === address && (!by || source.account === by),
    )
  return (
    <>
      <div className="spaces-pick">
        <Search value={words} onChange={setWords} placeholder={`Find ${many}`} />
        {accounts.length > 1 && (
          <Select
            value={account}
            options={accounts.map(({ id }) => ({ value: id, label: id }))}
            onChange={setAccount}
          />
        )}
        {other && (
          <Field
            value={others}
            onChange={setOthers}
            placeholder={other.placeholder || other.label}
          />
        )}
      </div>
      <Loaded reading={reading} doing={`Asking ${group.name}`}>
        {(answer) => (
          <PickList
            answer={answer}
            again={reading.again}
            words={words.trim()}
            searches={searches}
            many={many}
            isHere={isHere}
            add={add}
          />
        )}
      </Loaded>
    </>
  )
}
