import { Label } from '#packages/ui'
import type { AccountsPage } from '../../../engine/types.ts'
import { HelperList } from './helper-list.tsx'

/** The coding helpers, and where they work. */
export function HelperSection({ page }: { page: AccountsPage }) {
  return (
    <section>
      <Label>Coding helpers</Label>
      <HelperList accounts={page} />
      <p className="settings-quiet">
        They work in Code and Design, on your own plan. In Chat a model answers.
      </p>
    </section>
  )
}
