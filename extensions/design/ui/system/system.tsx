import { Btn, go, Head, Tabs } from '#packages/ui'
import { DesignMenu } from '../open/design-menu.tsx'
import { Standing } from '../open/standing.tsx'
import { place } from '../places.ts'
import { ComponentPage } from './component-page.tsx'
import { PAGES, type SystemProps } from './pages.ts'
import { SystemComposer } from './system-composer.tsx'

/** A design’s system, one page of it at a time, or one component ("component", "Price"). */
export function System(props: SystemProps & { at: string[] }) {
  const { design, open, at } = props
  const [id, name] = at
  const page = PAGES.find((one) => one.id === id) ?? PAGES[0]
  if (!page) return
  const isThere = !name || design.system.components.some((one) => one.name === name)
  const scope = isThere && scopeAt(page.id, name)
  return (
    <div className="design-open">
      <Head title={design.name}>
        <Btn kind="quiet sm" onClick={() => go(place(design.id))}>
          Back to the canvas
        </Btn>
        <DesignMenu design={design} open={open} />
      </Head>
      <div className="design-scroll">
        <div className="design-page">
          <Tabs
            value={page.id}
            tabs={PAGES.map(({ id: value, label, count }) => ({
              value,
              label,
              count: count?.(design) || undefined,
            }))}
            onChange={(next) => go(place(design.id, 'system', next))}
          />
          {page.id === 'component' && name ? (
            <ComponentPage key={name} design={design} name={name} />
          ) : (
            <page.Page design={design} open={open} />
          )}
        </div>
      </div>
      <div className="design-foot">
        <Standing design={design} open={open} />
        {scope && <SystemComposer key={scope.placeholder} design={design} open={open} {...scope} />}
      </div>
    </div>
  )
}

/** What words on a page of the system may change; the others are changed by hand alone. */
function scopeAt(page: string, name?: string) {
  if (page === 'colours' || page === 'type') {
    return {
      scope: { kind: 'colours' as const },
      placeholder: 'What should change in the colours and type?',
    }
  }
  if (page === 'content') {
    return {
      scope: { kind: 'content' as const },
      placeholder: 'What should change in the sample content?',
    }
  }
  if (page === 'component' && name) {
    return {
      scope: { kind: 'component' as const, target: name },
      placeholder: `What should change in ${name}?`,
    }
  }
}
