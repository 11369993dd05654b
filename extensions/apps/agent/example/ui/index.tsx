import { Empty, Pill, Pulse, ShelfList, when } from '@tessary/ui'
import { useEffect, useState } from 'react'
import './hello.css'

interface Greeting {
  id: string
  words: string
  /** Milliseconds since the epoch. */
  at: number
}

/** What Shelf, screen and Side are given alike. */
interface Props {
  route: string
  go(route: string): void
  read<Answer>(route: string): Promise<Answer>
  call(
    name: string,
    input: Record<string, unknown>,
  ): Promise<{ state: string; summary: string; data?: unknown; error?: { line: string } }>
}

export function Shelf(props: Props) {
  const { route, go, call } = props
  const { greetings = [] } = useGreetings(props)

  async function addGreeting(words: string) {
    const card = await call('hello.add_greeting', { words })
    if (card.state !== 'done') return card.error?.line ?? card.summary
    go((card.data as Greeting).id)
    return undefined
  }

  return (
    <ShelfList
      rows={greetings.map(({ id, words }) => ({ id, title: words }))}
      on={route}
      onPick={go}
      add="Add a greeting"
      onAdd={addGreeting}
    />
  )
}

/** The greeting that is picked; at its start the newest. */
export default function Hello(props: Props) {
  const { greetings, problem } = useGreetings(props)
  const greeting = greetings?.find(({ id }) => id === props.route) ?? greetings?.[0]
  if (greetings?.length === 0) {
    return <Empty title="No greetings yet" line="Add the first one in the list." />
  }
  return (
    <div className="hello-stage">
      {greeting && <p className="hello-words">{greeting.words}</p>}
      {!greetings && !problem && <Pulse>Reading your greetings</Pulse>}
      {problem && <Pill tone="bad">{problem}</Pill>}
    </div>
  )
}

/** Folds while nothing is picked. */
export function Side(props: Props) {
  const { greetings = [] } = useGreetings(props)
  const greeting = greetings.find(({ id }) => id === props.route)
  if (!greeting) return null
  return (
    <dl className="k-facts">
      <dt>Added</dt>
      <dd>{when(greeting.at)}</dd>
    </dl>
  )
}

/** Read anew at each move, so that all three show the same. */
function useGreetings({ read, route }: Props) {
  const [greetings, setGreetings] = useState<Greeting[]>()
  const [problem, setProblem] = useState<string>()

  useEffect(() => {
    let gone = false
    read<Greeting[]>('/greetings').then(
      (answer) => gone || setGreetings(answer),
      (error: Error) => gone || setProblem(error.message),
    )
    return () => {
      gone = true
    }
  }, [read, route])

  return { greetings, problem }
}
