import { type ReactNode, Suspense } from 'react'
import type { OwnScreenModule, OwnScreenProps } from '../api/screen.ts'
import { Glyph } from '../kit/glyph.tsx'
import { Caught } from './caught.tsx'
import { Opening } from './opening.tsx'
import { Stage } from './stage.tsx'
import { useOver } from './use-over.ts'

/**
 * Shelf, Stage and Side of one screen, in the window and in an extension’s frame. They fill the
 * box that they stand in, and fold by its width. Where one doesn’t fit beside the Stage, a press at
 * the Stage’s head opens it over the Stage.
 */
export function Columns(props: {
  /** The workspace’s, at the Shelf’s head. */
  name: string
  logo?: string
  screen: OwnScreenModule
  at: OwnScreenProps
}) {
  const { name, logo, screen, at } = props
  const { default: Screen, Shelf, Side } = screen
  const { box, over, toggle, close } = useOver(at.route)
  return (
    <div className="w-place">
      <div {...box} className={`w-columns ${over ?? ''}`}>
        {Shelf && (
          <section className="w-shelf" aria-label={name}>
            <h1>
              {logo && <Glyph logo={logo} />}
              {name}
            </h1>
            <div className="w-scroll">
              <Column route={at.route}>
                <Shelf {...at} />
              </Column>
            </div>
          </section>
        )}
        <Stage
          name={name}
          logo={logo}
          route={at.route}
          beside={{ shelf: !!Shelf, side: !!Side, over, toggle }}
        >
          <Column route={at.route} opening={`Opening ${name}`}>
            <Screen {...at} />
          </Column>
        </Stage>
        {Shelf && over === 'shelf' && (
          <button
            type="button"
            className="w-behind"
            aria-label="Close"
            tabIndex={-1}
            onClick={close}
          />
        )}
        {Side && (
          <aside className="w-side">
            <Column route={at.route}>
              <Side {...at} />
            </Column>
          </aside>
        )}
      </div>
    </div>
  )
}

function Column(props: {
  route: string
  /** What it says while it loads; without it the column folds. */
  opening?: string
  children: ReactNode
}) {
  const { route, opening, children } = props
  return (
    <Caught route={route}>
      <Suspense fallback={opening && <Opening>{opening}</Opening>}>{children}</Suspense>
    </Caught>
  )
}
