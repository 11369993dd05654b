import { Label } from '#packages/ui'
import type { AccountsPage } from '../../../engine/types.ts'
import { HelperList } from './helper-list.tsx'

/** The coding helpers, and where they work. */
export function HelperSection(props: { page: AccountsPage; onPick(id: string): void }) {
  return (
    <section>
      <Label>Coding helpers</Label>
      <HelperList accounts={props.page} onPick={props.onPick} />
      <p className="settings-quiet">
        They work in Code and Design, on your own plan. In Chat a model answers.
      </p>
    </section>
  )
}
