import { useEffect } from 'react'
import type { Ask } from '#packages/contracts'
import { AskForm } from './ask-form.tsx'
import { stands } from './in-place.ts'

/** An ask with its answers, which it gives itself; once answered it says what came of it. */
export function AskCard(props: { ask: Ask; onAnswered?(ask: Ask): void }) {
  const { id } = props.ask
  useEffect(() => stands(id), [id])
  return <AskForm {...props} />
}
