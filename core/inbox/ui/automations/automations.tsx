import { HomeLayout } from '#packages/parts/src/chat/index.ts'
import { Head, Loaded, useRead } from '#packages/ui'
import type { AutomationRow } from '../../engine/automations/rows.ts'
import { changesInbox } from '../views.ts'
import { AutomationRows } from './automation-rows.tsx'
import { WriteAutomation } from './write-automation.tsx'

/** Where one says what should happen when a message comes, and the automations that there are. */
export function Automations({ go }: { go(route: string): void }) {
  const reading = useRead<{ rows: AutomationRow[] }>(
    '/inbox/automations',
    (event) => changesInbox(event) || event.kind === 'task',
  )
  return (
    <>
      <Head title="Automations" />
      <HomeLayout
        title="What should happen when a message comes?"
        line="It is written for you and tried first. Nothing runs until you approve it."
        composer={<WriteAutomation go={go} />}
      >
        <Loaded reading={reading} doing="Reading your automations">
          {({ rows }) => <AutomationRows rows={rows} go={go} />}
        </Loaded>
      </HomeLayout>
    </>
  )
}
