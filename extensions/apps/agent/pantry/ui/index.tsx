import { AgentPane, Home } from '@tessary/parts/chat'
import { Btn, Empty, Field, Pill, Pulse, Row, ShelfList } from '@tessary/ui'
import { useEffect, useState } from 'react'
import type { Item } from '../lib/items.ts'
import './pantry.css'

/** Its agent puts things in too, and tells nobody. */
const LOOK_MS = 2000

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
  const { items = [] } = useItems(props)

  async function addItem(name: string) {
    const card = await call('pantry.add_item', { name })
    if (card.state !== 'done') return card.error?.line ?? card.summary
    go((card.data as Item).id)
    return undefined
  }

  return (
    <>
      <Row title="What’s for dinner?" on={!route} onClick={() => go('')} />
      <ShelfList
        rows={items.map(({ id, name, amount }) => ({ id, title: name, line: amount }))}
        on={route}
        onPick={go}
        add="Add what you have"
        onAdd={addItem}
      />
    </>
  )
}

/** Its agent at the start, then the item that is picked. */
export default function Pantry(props: Props) {
  if (props.route) return <OpenItem key={props.route} {...props} />
  return (
    <Home
      title="What’s for dinner?"
      line="Ask what to cook, or say what you bought."
      talk="/talk"
      send="pantry.make_answer"
      session="home"
    />
  )
}

/** Its agent again, to ask about the item. Folds at the start. */
export function Side({ route }: Props) {
  if (!route) return null
  return (
    <AgentPane
      key={route}
      talk="/talk"
      send="pantry.make_answer"
      session={`item-${route}`}
      input={{ item: route }}
      placeholder="Ask about it"
    />
  )
}

function OpenItem(props: Props) {
  const { items, problem, again } = useItems(props)
  const item = items?.find(({ id }) => id === props.route)
  if (items && !item) return <Empty title="That isn’t in the pantry any more" />
  return (
    <div className="pantry-item">
      {item && <Amount item={item} call={props.call} onSaved={again} />}
      {!items && !problem && <Pulse>Looking into the pantry</Pulse>}
      {problem && <Pill tone="bad">{problem}</Pill>}
    </div>
  )
}

function Amount(props: Pick<Props, 'call'> & { item: Item; onSaved(): void }) {
  const { call, onSaved } = props
  const { name, amount = '' } = props.item
  const [typed, setTyped] = useState<string>()
  const [failure, setFailure] = useState<string>()
  const words = typed?.trim()
  const isNew = Boolean(words) && words !== amount

  async function saveAmount() {
    if (!isNew) return
    const card = await call('pantry.add_item', { name, amount: words })
    setFailure(card.state === 'done' ? undefined : (card.error?.line ?? card.summary))
    onSaved()
  }

  return (
    <>
      <h2>{name}</h2>
      <Field
        label="How much there is"
        value={typed ?? amount}
        onChange={setTyped}
        onEnter={saveAmount}
      />
      <Btn kind="go" on={isNew} onClick={saveAmount}>
        Save
      </Btn>
      {failure && <Pill tone="bad">{failure}</Pill>}
    </>
  )
}

/** Read anew at each move, after `again`, and every now and then. */
function useItems({ read, route }: Props) {
  const [items, setItems] = useState<Item[]>()
  const [problem, setProblem] = useState<string>()
  const [round, setRound] = useState(0)

  useEffect(() => {
    let gone = false
    function look() {
      read<Item[]>('/items').then(
        (answer) => {
          if (gone) return
          setItems(answer)
          setProblem(undefined)
        },
        (error: Error) => gone || setProblem(error.message),
      )
    }
    look()
    const looking = setInterval(look, LOOK_MS)
    return () => {
      gone = true
      clearInterval(looking)
    }
  }, [read, route, round])

  return { items, problem, again: () => setRound(round + 1) }
}
