import { type OwnScreenProps, Tabs } from '#packages/ui'
import { openAt } from '../places.ts'
import { useShared } from '../shared.ts'
import { DesignThread } from '../thread/design-thread.tsx'
import { Versions } from '../thread/versions.tsx'
import { useDesign } from '../views.ts'
import { ScreenFacts } from './screen-facts.tsx'

type Tab = 'screen' | 'thread' | 'versions'

/** Beside a design’s canvas: the picked screen, what was asked and done, and the versions. */
export function DesignSide({ route }: OwnScreenProps) {
  const { design, page, rest } = openAt(route)
  return design && page === '' ? <Beside key={design} id={design} screen={rest[0]} /> : null
}

function Beside({ id, screen: screenId }: { id: string; screen?: string }) {
  const open = useDesign(id)
  const { view: design } = open
  const screen = design?.screens.find((one) => one.id === screenId)
  // A picked screen is what one looks at, until another tab is pressed.
  const [tab = screen ? 'screen' : 'thread', setTab] = useShared<Tab>(`${id} ${screenId ?? ''} tab`)
  if (!design || design.old) return null
  const current = tab === 'screen' && !screen ? 'thread' : tab
  return (
    <div className="design-side">
      <Tabs<Tab>
        value={current}
        tabs={[
          ...(screen ? [{ value: 'screen' as const, label: 'Screen' }] : []),
          { value: 'thread', label: 'Thread' },
          { value: 'versions', label: 'Versions', count: design.versions.length || undefined },
        ]}
        onChange={setTab}
      />
      {current === 'thread' && <DesignThread id={id} />}
      {current === 'versions' && <Versions design={design} open={open} />}
      {current === 'screen' && screen && (
        <ScreenFacts key={screen.id} design={design} screen={screen} open={open} />
      )}
    </div>
  )
}
