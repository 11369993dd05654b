import { useState } from 'react'
import { Btn, Label, List } from '#packages/ui'
import type { RunDetail } from '../../engine/types.ts'
import { RunRow } from '../runs/run-row.tsx'
import { placeOfRun } from '../views.ts'

/** A loop may have called thousands. */
const FIRST = 100

/** The run that called this one, and all that it called itself. */
export function Around({ detail, go }: { detail: RunDetail; go(route: string): void }) {
  const { parent, kids = [] } = detail
  const [most, setMost] = useState(FIRST)
  return (
    <>
      {parent && (
        <section>
          <Label>Part of</Label>
          <List label="Part of">
            <RunRow run={parent} onPick={() => go(placeOfRun(parent.id))} />
          </List>
        </section>
      )}
      {kids.length > 0 && (
        <section className="logs-kids">
          <Label aside={kids.length}>What lies under it</Label>
          <List label="What lies under it">
            {kids.slice(0, most).map((kid) => (
              <div key={kid.id} style={{ paddingLeft: 16 * (Math.min(kid.depth, 6) - 1) }}>
                <RunRow run={kid} onPick={() => go(placeOfRun(kid.id))} />
              </div>
            ))}
          </List>
          {kids.length > most && (
            <Btn kind="quiet sm" onClick={() => setMost(most + FIRST)}>
              {`Show more of ${kids.length}`}
            </Btn>
          )}
        </section>
      )}
    </>
  )
}
