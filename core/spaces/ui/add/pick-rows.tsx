import { useState } from 'react'
import {
  Failed,
  Field,
  List,
  Loaded,
  MARKS,
  Mark,
  Search,
  Select,
  useRead,
  useRested,
} from '#packages/ui'
import type { PickAnswer } from '../../engine/types.ts'
import { pathOf } from '../views.ts'
import { AddRow } from './add-row.tsx'
import type { OfferProps } from './offer-page.tsx'

/** What a service lists or finds, each with a press that puts it into the space. */
export function PickRows({ group, offer, page, add }: OfferProps) {
  const { kind, many, other, pick } = offer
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
        {({ rows, failed, account: by }) => {
          const sought = words.trim().toLowerCase()
          const matches = searches
            ? rows
            : rows.filter(({ title, line }) => `${title} ${line}`.toLowerCase().includes(sought))
          if (failed) return <Failed problem={{ line: failed }} />
          if (matches.length === 0) {
            return (
              <p className="spaces-quiet">
                {searches && !sought ? '' : `No ${many} by that name.`}
              </p>
            )
          }
          return (
            <List label={many}>
              {matches.map((row) => (
                <AddRow
                  key={row.address}
                  title={row.title}
                  line={[row.tag, row.line].filter(Boolean).join(' · ')}
                  mark={row.private && <Mark mark={MARKS.LOCK} size={14} />}
                  isHere={row.here || isHere(row.address, by)}
                  onAdd={() => add({ address: row.address, title: row.title, account: by })}
                />
              ))}
            </List>
          )
        }}
      </Loaded>
    </>
  )
}
