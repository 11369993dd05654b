import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { inWords, problemOf } from '#packages/contracts'
import { call, Failed, List, Press, Pulse, Row } from '#packages/ui'
import { restoreModel } from '../press-models.ts'

/** One of the models that the library began with. */
interface Pick {
  id: string
  name: string
  inLibrary: boolean
  runs: string[]
  would?: string[]
}

/** Models that the library began with and the person took out. They are looked for once asked for. */
export function TakenOut() {
  const [opened, setOpened] = useState(false)
  return (
    <details className="models-gone" onToggle={(event) => setOpened(event.currentTarget.open)}>
      <summary>Models that you took out</summary>
      {opened && <TakenOutRows />}
    </details>
  )
}

function TakenOutRows() {
  const { data, error, refetch } = useQuery({ queryKey: ['picks'], queryFn: takenOut, gcTime: 0 })
  if (error) return <Failed problem={problemOf(error)} />
  if (!data) return <Pulse>Looking for them</Pulse>
  if (data.length === 0) return <p className="models-quiet">You took none out.</p>

  async function putBack(id: string) {
    await restoreModel(id)
    await refetch()
  }
  return (
    <List label="Models that you took out">
      {data.map(({ id, name, runs, would = [] }) => (
        <Row
          key={id}
          title={name}
          line={runnerWords(runs, would)}
          aside={<Press label="Put back" kind="sm" onPress={() => putBack(id)} />}
        />
      ))}
    </List>
  )
}

function runnerWords(runs: string[], would: string[]) {
  if (runs.length > 0) return `Runs on ${inWords(runs)}`
  return would.length > 0 ? `${inWords(would)} could run it` : undefined
}

async function takenOut() {
  const { data } = await call('models.pick')
  return (data as Pick[]).filter(({ inLibrary }) => !inLibrary)
}
