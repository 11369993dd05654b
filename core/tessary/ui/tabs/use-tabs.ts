import { useEffect, useEffectEvent } from 'react'
import { request, useRead } from '#packages/ui'
import type { PeopleTabs } from '../tab-rules.ts'
import { changesPeople } from '../views.ts'
import { withoutTab, withTab } from './tab-order.ts'

const PATH = '/tessary/tabs'

/** The open tabs, which the engine keeps. The one on the Stage is among them, and in front. */
export function useTabs(open: string | undefined) {
  const { view, show } = useRead<PeopleTabs>(PATH, changesPeople)
  const isRead = view !== undefined

  async function keep(tabs: PeopleTabs) {
    show(await request<PeopleTabs>('PUT', PATH, tabs))
  }
  const bring = useEffectEvent((tab: string) => {
    if (!view || (view.front === tab && view.tabs.includes(tab))) return
    // It is on the Stage all the same; only the next start wouldn’t know it.
    keep(withTab(view, tab)).catch(() => {})
  })
  useEffect(() => {
    if (isRead && open) bring(open)
  }, [open, isRead])

  return {
    tabs: view?.tabs ?? [],
    /** Answers the tab that is in front then. */
    async close(tab: string): Promise<string | null> {
      if (!view) return null
      const rest = withoutTab(view, tab)
      await keep(rest)
      return rest.front
    },
  }
}
