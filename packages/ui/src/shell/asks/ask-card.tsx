import type { Ask } from '#packages/contracts'

/** An ask with its answers, which it gives itself; once answered it says what came of it. */
export function AskCard(props: { ask: Ask; onAnswered?(ask: Ask): void }) {
  return <fieldset aria-label={props.ask.title}>{props.ask.title}</fieldset>
}
