import { Head } from '#packages/ui'
import type { TessaryView } from '../views.ts'

export function NewGroup(_: { view: TessaryView; go(route: string): void }) {
  return <Head title="New group" />
}
