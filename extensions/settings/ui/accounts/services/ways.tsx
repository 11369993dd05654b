import { useState } from 'react'
import type { ServiceEntry, ShownWay } from '#connectors/src'
import type { Problem } from '#packages/contracts'
import { Loaded, Tabs, useRead } from '#packages/ui'
import { WaySheet } from './way-sheet.tsx'

/** Every way to connect a service, the usual one first. */
export function Ways(props: {
  service: ServiceEntry
  /** The account that is reconnected, and how it was connected. */
  account?: { id: string; way?: string }
  /** Why the last try failed. */
  problem?: Problem
  onPressed(services: ServiceEntry[]): void
  onStop(): Promise<void>
}) {
  const { service, account, ...sheet } = props
  const reading = useRead<ShownWay[]>(`/services/${service.id}/ways`)
  const [picked, setPicked] = useState(account?.way)
  return (
    <Loaded reading={reading} doing="Reading how it is connected">
      {(ways) => {
        const way = ways.find(({ id }) => id === picked) ?? ways[0]
        if (!way) return null
        return (
          <>
            {ways.length > 1 && (
              <Tabs
                value={way.id}
                tabs={ways.map(({ id, label }) => ({ value: id, label }))}
                onChange={setPicked}
              />
            )}
            <WaySheet
              key={way.id}
              service={service}
              way={way}
              account={account?.id}
              onLookAgain={async () => reading.again()}
              {...sheet}
            />
          </>
        )
      }}
    </Loaded>
  )
}
