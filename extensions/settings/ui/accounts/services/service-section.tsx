import { type ReactNode, useState } from 'react'
import type { ServiceEntry } from '#connectors/src'
import { Label, Press, request, Search } from '#packages/ui'
import { findServices, isMine } from './find-services.ts'
import { ServiceRows } from './service-rows.tsx'

/** The outside services: those that are connected, what belongs beside them, and what can be. */
export function ServiceSection(props: {
  services: ServiceEntry[]
  onPick(id: string): void
  onChange(services: ServiceEntry[]): void
  /** Stands before the long list. */
  children: ReactNode
}) {
  const { services, onPick, onChange, children } = props
  const [words, setWords] = useState('')
  const mine = services.filter(isMine)
  const { ready, later } = findServices(services, words)
  return (
    <>
      {mine.length > 0 && (
        <section>
          <Label
            aside={
              <Press
                label="Look at them again"
                kind="quiet sm"
                onPress={async () => onChange(await request('POST', '/services/look'))}
              />
            }
          >
            Your accounts
          </Label>
          <ServiceRows label="Your accounts" services={mine} onPick={onPick} />
        </section>
      )}
      {children}
      <section>
        <Label aside={services.length - mine.length}>More to connect</Label>
        <Search value={words} onChange={setWords} placeholder="Find a service" />
        <div className="settings-grid">
          <ServiceRows label="More to connect" services={ready} onPick={onPick} />
        </div>
        {ready.length + later.length === 0 && <p>Nothing by that name.</p>}
        {later.length > 0 && (
          <details open={words !== ''}>
            <summary>Can’t be connected yet ({later.length})</summary>
            <ServiceRows label="Not yet" services={later} onPick={onPick} />
          </details>
        )}
      </section>
    </>
  )
}
