import { when } from '#packages/ui'
import type { ThreadVersion } from '../../engine/types/thread.ts'
import { whoWords } from './who-words.ts'

/** A version that no request made, such as a change by hand. */
export function VersionLine({ version }: { version: ThreadVersion }) {
  const { n, who, line, at, now, backTo, open } = version
  const facts = [
    `Version ${n}`,
    whoWords(who),
    when(at),
    now && 'the one you see',
    backTo && `as version ${backTo}`,
  ]
  return (
    <p className="design-version">
      {open ? <a href={open}>{line}</a> : line}
      <small>{facts.filter(Boolean).join(' · ')}</small>
    </p>
  )
}
