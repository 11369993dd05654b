import { useEffect, useState } from 'react'
import { type KeyMarks, keyMarks } from './key-marks.ts'

/** The same in every look and theme, or two people would see two pictures of one key. */
const GREYS = ['#f2f2f2', '#b0b0b0', '#6a6a6a', '#1c1c1c']

/** A key, or a device’s id, as a picture that two people compare. */
export function KeyPicture(props: {
  /** The key or the id, as the view has it. */
  of: string
  /** Whose it is: "Ann’s key". */
  label: string
  /** The width of both marks, in pixels. */
  size?: number
  /** Its letters stand under it; where it is only picked from several, they are told alone. */
  letters?: boolean
}) {
  const { of, label, size = 168, letters = true } = props
  const key = useKeyMarks(of)
  return (
    <figure className="p-key" style={{ width: size }}>
      <svg viewBox="0 0 17 8" role="img" aria-label={label}>
        {key?.marks.map((fields, mark) =>
          fields.map((grey, at) => (
            <rect
              key={`${mark} ${at}`}
              x={mark * 9 + (at % 8)}
              y={Math.floor(at / 8)}
              width={1}
              height={1}
              fill={GREYS[grey]}
            />
          )),
        )}
      </svg>
      <figcaption className={letters ? undefined : 'c-unseen'}>
        {key?.letters.map((group, at) => (
          <span key={at}>{group}</span>
        ))}
      </figcaption>
    </figure>
  )
}

function useKeyMarks(of: string): KeyMarks | undefined {
  const [key, setKey] = useState<{ of: string; marks: KeyMarks }>()
  useEffect(() => {
    const gone = new AbortController()
    void keyMarks(of).then((marks) => {
      if (!gone.signal.aborted) setKey({ of, marks })
    })
    return () => gone.abort()
  }, [of])
  // Never the picture of another key, not even for a moment.
  return key?.of === of ? key.marks : undefined
}
