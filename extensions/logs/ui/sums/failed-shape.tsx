import { Code, when } from '#packages/ui'
import type { FailureExample, ShapeFailures } from '../../engine/failures.ts'
import { placeOfRun } from '../views.ts'
import { modelWords, timesWords } from './failure-words.ts'

/** One way in which a function failed, with the latest calls as they were. */
export function FailedShape(props: {
  failures: ShapeFailures
  /** It is the only one, so its models are told already. */
  alone: boolean
}) {
  const { failures, alone } = props
  const { shape, models, examples } = failures
  return (
    <details className="logs-shape">
      <summary>
        <span>{shape || 'No words'}</span>
        <small>{timesWords(failures)}</small>
      </summary>
      {!alone && <p className="logs-quiet">{modelWords(models)}</p>}
      {examples.map((example) => (
        <Example key={`${example.run} ${example.at}`} example={example} />
      ))}
    </details>
  )
}

function Example({ example }: { example: FailureExample }) {
  const { at, model, effort, input, error, chat, run, got } = example
  const facts = [when(at), model, effort && `${effort} effort`, got && 'got round it']
  return (
    <article className="logs-example">
      <p className="logs-quiet">
        {facts.filter(Boolean).join(' · ')}
        {run && <a href={`#/logs/${placeOfRun(run)}`}>The run</a>}
        {chat && <a href={`#/chat/${encodeURIComponent(chat)}`}>The chat</a>}
      </p>
      <p className="k-wrong">{error}</p>
      {input && <Code language="json">{input}</Code>}
    </article>
  )
}
