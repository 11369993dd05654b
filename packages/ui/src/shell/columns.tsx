import type { OwnScreenModule, OwnScreenProps } from '../api/screen.ts'

/** Shelf, Stage and Side of one screen, in the window and in an extension’s frame. */
export function Columns(props: {
  /** The workspace’s, at the Shelf’s head. */
  name: string
  logo?: string
  screen: OwnScreenModule
  at: OwnScreenProps
}) {
  const { name, screen, at } = props
  const { default: Stage, Shelf, Side } = screen
  return (
    <>
      {Shelf && (
        <section aria-label={name}>
          <Shelf {...at} />
        </section>
      )}
      <main>
        <Stage {...at} />
      </main>
      {Side && (
        <aside>
          <Side {...at} />
        </aside>
      )}
    </>
  )
}
