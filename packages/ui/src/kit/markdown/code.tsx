import { memo, type RefObject, startTransition, useEffect, useMemo, useRef, useState } from 'react'
import { type CodeLine, type Colouring, loadColouring } from './colours.ts'
import { CopyPress } from './copy-press.tsx'
import { once } from './once.ts'

/** Code in the theme’s colours. */
export function Code(props: {
  children: string
  /** "ts", "css"; without one it has no colours. */
  language?: string
}) {
  const { children: code, language } = props
  const words = useRef<HTMLElement>(null)
  const isSeen = useSeen(words)
  const lines = useColours(code, language, isSeen)
  return (
    <div className="k-md-code">
      <pre>
        <code ref={words}>{lines ? lines.map(drawnLine) : code}</code>
      </pre>
      {isSeen && <CopyPress text={code} from={words} />}
    </div>
  )
}

/** Undefined until the colours are loaded, and for what has none. */
function useColours(code: string, language: string | undefined, seen: boolean) {
  const [colouring, setColouring] = useState<Colouring>()
  useEffect(() => {
    if (!seen || !language) return
    const gone = new AbortController()
    const take = (loaded: Colouring | undefined) => {
      // The first lines of a language take longest: typing goes on meanwhile.
      if (!gone.signal.aborted) startTransition(() => setColouring(() => loaded))
    }
    // Without its colours code reads as well.
    loadColouring(language).then(take, () => take(undefined))
    return () => gone.abort()
  }, [language, seen])
  return useMemo(() => colouring?.(code), [colouring, code])
}

/** By the element that waits to be seen. */
const unseen = new Map<Element, () => void>()

/** One for all of them: a long chat has hundreds, and each watch of its own takes time in every frame. */
const watch = once(
  () =>
    new IntersectionObserver(
      (entries) => {
        for (const { isIntersecting, target } of entries) if (isIntersecting) unseen.get(target)?.()
      },
      { rootMargin: '200px' },
    ),
)

/** A long chat holds more code than anybody looks at: it is drawn whole when it comes near. */
function useSeen(place: RefObject<HTMLElement | null>): boolean {
  const [seen, setSeen] = useState(false)
  useEffect(() => {
    const element = place.current
    if (seen || !element) return
    unseen.set(element, () => setSeen(true))
    watch().observe(element)
    return () => {
      watch().unobserve(element)
      unseen.delete(element)
    }
  }, [seen, place])
  return seen
}

function drawnLine(line: CodeLine, at: number) {
  return <Line key={at} line={line} first={at === 0} />
}

const Line = memo(function Line({ line, first }: { line: CodeLine; first: boolean }) {
  return (
    <>
      {!first && '\n'}
      {line.map(({ text, colour }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a piece is where it stands
        <span key={at} style={{ color: colour }}>
          {text}
        </span>
      ))}
    </>
  )
})
