import { useState } from 'react'
import {
  Btn,
  Dialog,
  Failed,
  Loaded,
  Search,
  source,
  usePress,
  useRead,
  useRested,
} from '#packages/ui'

/** What Studio’s Library answers to a search. */
interface LibraryFound {
  items: { id: string; name: string; src?: string }[]
  more: boolean
}

/** As many as the Library answers at once. */
const MOST = 200

/** Takes pictures and videos from the Library. Without Studio there is none. */
export function FromLibrary({ onItem }: { onItem(id: string): Promise<unknown> }) {
  const [isOpen, setOpen] = useState(false)
  const { view } = useRead<LibraryFound>(searchPath('', 1))
  if (!view) return
  return (
    <>
      <Btn kind="sm" onClick={() => setOpen(true)}>
        From the Library
      </Btn>
      {isOpen && <PickItem onItem={onItem} onClose={() => setOpen(false)} />}
    </>
  )
}

function PickItem(props: { onItem(id: string): Promise<unknown>; onClose(): void }) {
  const { onItem, onClose } = props
  const [typed, setTyped] = useState('')
  const words = useRested(typed.trim())
  const reading = useRead<LibraryFound>(searchPath(words, MOST))
  const { press, busy, problem } = usePress()

  async function take(id: string) {
    await onItem(id)
    onClose()
  }
  return (
    <Dialog wide title="From the Library" onClose={onClose}>
      <Search value={typed} onChange={setTyped} placeholder="Find a picture or video" />
      <Failed problem={problem} />
      <Loaded reading={reading} doing="Looking through the Library">
        {({ items, more }) => (
          <>
            <ul className="design-drawings">
              {items.map(({ id, name, src }) => (
                <li key={id}>
                  <button
                    type="button"
                    className="design-take"
                    disabled={busy}
                    onClick={() => press(() => take(id))}
                  >
                    <span className="design-paper">
                      {src && <img src={source(src)} alt="" loading="lazy" decoding="async" />}
                    </span>
                    {name}
                  </button>
                </li>
              ))}
            </ul>
            {items.length === 0 && (
              <p className="design-quiet">
                {words ? 'Nothing in the Library has these words.' : 'The Library is empty.'}
              </p>
            )}
            {more && <p className="design-quiet">The others are found by their words.</p>}
          </>
        )}
      </Loaded>
    </Dialog>
  )
}

function searchPath(words: string, size: number): string {
  return `/studio/library?${new URLSearchParams({ kind: 'image,video', words, size: `${size}` })}`
}
