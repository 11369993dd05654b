import type { EngineEvent } from '#packages/contracts'
import { Btn, Empty, go, Head, Loaded, useRead } from '#packages/ui'
import type { DesignDetail } from '../../engine/types/views.ts'
import { place } from '../places.ts'
import { pathOf } from '../views.ts'
import { BuildForm } from './build-form.tsx'
import { BuildNow } from './build-now.tsx'
import type { BuildSheet } from './views.ts'

const hears = ({ kind, ...event }: EngineEvent) =>
  kind === 'app' && 'app' in event && (event.app === 'design' || event.app === 'code')

/** Hands a design to Code, and shows how the building stands. */
export function BuildPage({ design }: { design: DesignDetail }) {
  const reading = useRead<BuildSheet | null>(pathOf(design.id, 'build'), hears)
  return (
    <div className="design-page">
      <Head title={design.name}>
        <Btn kind="quiet sm" onClick={() => go(place(design.id))}>
          Back to the canvas
        </Btn>
      </Head>
      <header>
        <h1>Build it</h1>
        <p className="design-quiet">
          Code makes the real thing from these screens, with the helper that you pick.
        </p>
      </header>
      <BuildNow id={design.id} hears={hears} />
      <Loaded reading={reading} doing="Looking where it can be built">
        {(sheet) =>
          sheet?.ready ? (
            <BuildForm design={design} sheet={sheet} />
          ) : (
            <Empty title={sheet?.why ?? 'That design isn’t here.'} />
          )
        }
      </Loaded>
    </div>
  )
}
