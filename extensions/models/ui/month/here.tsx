import { Btn, Empty, Head, Loaded, useRead } from '#packages/ui'
import type { ShelfCard } from '../../engine/types.ts'
import type { PageProps } from '../pages.ts'
import { changesModels } from '../views.ts'
import { ModelHere } from './model-here.tsx'

/** The models that lie on this computer: the person’s own, and what its programs hold. */
export function HerePage({ go }: PageProps) {
  const reading = useRead<{ rows: ShelfCard[] }>('/models/shelf', changesModels)
  return (
    <>
      <Head title="On this computer" />
      <Loaded reading={reading} doing="Looking what is on this computer">
        {({ rows }) =>
          rows.length > 0 ? (
            <div className="models-page">
              {rows.map((row) => (
                <ModelHere key={row.id} model={row} />
              ))}
            </div>
          ) : (
            <Empty title="No model lies on this computer yet.">
              <Btn onClick={() => go('add')}>Add a model</Btn>
            </Empty>
          )
        }
      </Loaded>
    </>
  )
}
