import { useRef } from 'react'
import { upperFirst } from '#packages/contracts'
import { Failed, Loaded, PlaceLink, useRead } from '#packages/ui'
import { useUnfolded } from '../../chat/thread/use-unfolded.ts'
import type { ShownRun } from '../types.ts'
import { RunOutput } from './run-output.tsx'
import { RunSteps } from './run-steps.tsx'
import { factsOfRun } from './run-words.ts'

/** All that a run did, read once the fold that it lies in is opened. */
export function RunWhole({ id, runs }: { id: string; runs: string }) {
  const place = useRef<HTMLDivElement>(null)
  const isSeen = useUnfolded(place)
  const reading = useRead<ShownRun>(
    isSeen ? `${runs}/${encodeURIComponent(id)}` : undefined,
    (event) =>
      (event.kind === 'run' && event.id === id) || (event.kind === 'step' && event.run === id),
  )
  return (
    <div ref={place} className="p-run">
      {isSeen && (
        <Loaded reading={reading} doing="Reading the run">
          {(run) => <Whole run={run} />}
        </Loaded>
      )}
    </div>
  )
}

function Whole({ run }: { run: ShownRun }) {
  const { failed, held = [], kept = [], told = [], nodes = [], result } = run
  const facts = factsOfRun(run)
  return (
    <>
      {facts && <p className="p-quiet">{facts}</p>}
      <RunSteps steps={nodes} />
      <Failed problem={failed && { line: failed.line, fix: failed.fix }} />
      <RunLines
        label="Held back"
        lines={held.map(({ would = '', title, line = title }) => ({
          text: [upperFirst(would), line].filter(Boolean).join(': '),
        }))}
      />
      <RunLines label="Told you" lines={told.map((text) => ({ text }))} />
      <RunLines label="Kept" lines={kept.map(({ title, open }) => ({ text: title, open }))} />
      <RunOutput output={result} />
    </>
  )
}

/** What a run did outside itself, a line each. */
function RunLines({ label, lines }: { label: string; lines: { text: string; open?: string }[] }) {
  if (lines.length === 0) return
  return (
    <section aria-label={label}>
      <h4>{label}</h4>
      <ul>
        {lines.map(({ text, open }, at) => (
          <li key={`${at} ${text}`}>
            <PlaceLink to={open}>{text}</PlaceLink>
          </li>
        ))}
      </ul>
    </section>
  )
}
