import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { problemOf } from '#packages/contracts'
import type { Section } from '#packages/models'
import { Btn, call, Empty, Failed, Head, Pulse, Seg } from '#packages/ui'
import type { CompareView } from '../../engine/types.ts'
import type { PageProps } from '../pages.ts'
import { changesModels } from '../views.ts'
import { isKind, KINDS } from '../words.ts'
import { ORDERS, type Order } from './compare-order.ts'
import { CompareTable } from './compare-table.tsx'

/** All that can run now of one kind, side by side: once for each place that runs it. */
export function ComparePage({ parts, go }: PageProps) {
  const [kind] = parts
  if (isKind(kind)) return <Compare kind={kind} go={go} />
  return (
    <Empty title="There is no such kind of model.">
      <Btn onClick={() => go('')}>See all models</Btn>
    </Empty>
  )
}

function Compare({ kind, go }: { kind: Section; go(route: string): void }) {
  const [order, setOrder] = useState<Order>('price')
  const { data, error } = useQuery({
    queryKey: ['compare', kind],
    queryFn: () => compared(kind),
    meta: { hears: changesModels },
  })
  return (
    <>
      <Head title={`${KINDS[kind]}, side by side`}>
        <Btn kind="quiet sm" onClick={() => go(`kind/${kind}`)}>
          Back to the list
        </Btn>
      </Head>
      <div className="models-page wide">
        {error && <Failed problem={problemOf(error)} />}
        {!data && !error && <Pulse>Comparing models</Pulse>}
        {data?.models.length === 0 && (
          <Empty title="No model of this kind has a price to compare." />
        )}
        {data && data.models.length > 0 && (
          <>
            <Seg
              label="Sorted by"
              value={order}
              options={ORDERS}
              onChange={(next) => setOrder(next)}
            />
            <CompareTable view={data} order={order} />
          </>
        )}
      </div>
    </>
  )
}

async function compared(section: Section) {
  const { data } = await call('models.compare', { section })
  return data as CompareView
}
