import { Btn, go, Head, Tabs } from '#packages/ui'
import { DesignMenu } from '../open/design-menu.tsx'
import { Standing } from '../open/standing.tsx'
import { place } from '../places.ts'
import { ComponentPage } from './component-page.tsx'
import { PAGES, type SystemProps } from './pages.ts'

/** A design’s system, one page of it at a time, or one component ("component", "Price"). */
export function System(props: SystemProps & { at: string[] }) {
  const { design, open, at } = props
  const [id, name] = at
  const page = PAGES.find((one) => one.id === id) ?? PAGES[0]
  if (!page) return
  return (
    <div className="design-page">
      <Head title={design.name}>
        <Btn kind="quiet sm" onClick={() => go(place(design.id))}>
          Back to the canvas
        </Btn>
        <DesignMenu design={design} open={open} />
      </Head>
      <Tabs
        value={page.id}
        tabs={PAGES.map(({ id: value, label, count }) => ({
          value,
          label,
          count: count?.(design) || undefined,
        }))}
        onChange={(next) => go(place(design.id, 'system', next))}
      />
      <Standing design={design} open={open} />
      {page.id === 'component' && name ? (
        <ComponentPage key={name} design={design} name={name} />
      ) : (
        <page.Page design={design} open={open} />
      )}
    </div>
  )
}
