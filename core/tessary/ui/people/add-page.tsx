import { Head } from '#packages/ui'
import type { TessaryView } from '../views.ts'

export function AddPage(_: { view: TessaryView; go(route: string): void }) {
  return <Head title="Add a friend" />
}
