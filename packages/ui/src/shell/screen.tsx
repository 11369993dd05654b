import { use } from 'react'
import { useReach } from '../api/reach.ts'
import { Empty } from '../kit/empty.tsx'
import { loadScreen } from './load-screen.ts'

/**
 * Another workspace’s Stage, shown within this one: so a screen lends what it can’t import.
 * `<Screen id="settings" route="accounts/add/models" />`
 */
export function Screen(props: {
  id: string
  route?: string
  /** Where its own presses lead; without it, to its place in the window. */
  go?(route: string): void
}) {
  const { id, route = '' } = props
  const { read, call, go } = useReach()
  const loading = loadScreen(id)
  if (!loading) return <Empty title="There is nothing to see here yet." />
  const Stage = use(loading).default
  const lead = props.go ?? ((to: string) => go(`#/${id}/${to}`))
  return <Stage route={route} go={lead} read={read} call={call} />
}
