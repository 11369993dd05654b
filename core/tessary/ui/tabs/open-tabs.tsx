import { useRef } from 'react'
import { MARKS, MarkBtn } from '#packages/ui'
import { tabName } from '../people/talks.ts'
import { HOME, placeOfTab } from '../places.ts'
import type { TessaryView } from '../views.ts'
import { useTabs } from './use-tabs.ts'

/** The people and groups that are open, above the one on the Stage. */
export function OpenTabs(props: { tab?: string; view: TessaryView; go(route: string): void }) {
  const { tab: open, view, go } = props
  const { tabs, close } = useTabs(open)
  const row = useRef<HTMLElement>(null)
  if (tabs.length < 2 || !open) return

  async function closeTab(tab: string) {
    const front = await close(tab)
    if (tab === open) return go(front === null ? HOME : placeOfTab(front))
    // The press is gone, and the focus with it.
    row.current?.querySelector<HTMLElement>('[aria-current]')?.focus()
  }
  return (
    <nav ref={row} className="tessary-tabs" aria-label="Open">
      {tabs.map((tab) => {
        const name = tabName(view, tab)
        return (
          <span key={tab} className={tab === open ? 'on' : undefined}>
            <a
              href={`#/tessary/${placeOfTab(tab)}`}
              aria-current={tab === open ? 'page' : undefined}
              title={name}
            >
              {name}
            </a>
            <MarkBtn
              mark={MARKS.CLOSE}
              label={`Close ${name}`}
              onClick={() => void closeTab(tab).catch(() => {})}
            />
          </span>
        )
      })}
    </nav>
  )
}
