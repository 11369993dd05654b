import { Logo, Pill } from '#packages/ui'
import type { CompareView, LibraryFacts } from '../../engine/types.ts'
import { reachWords, speedWords, thingWords } from '../fact-words.ts'
import { placeOfModel } from '../views.ts'
import { jobPrice } from '../words.ts'
import { type Order, sorted } from './compare-order.ts'

const COLUMNS: { title: string; of(model: LibraryFacts): string | undefined }[] = [
  { title: 'Best at', of: ({ best }) => best },
  { title: 'Speed', of: speedWords },
  { title: 'At most', of: ({ reach }) => reach && reachWords(reach) },
  { title: 'Quality', of: ({ quality }) => quality?.join(', ') },
  { title: 'Takes', of: ({ takes }) => thingWords(takes) },
  { title: 'Effort', of: ({ efforts }) => efforts?.join(', ') },
]

export function CompareTable({ view, order }: { view: CompareView; order: Order }) {
  const models = sorted(view.models, order)
  const columns = COLUMNS.filter(({ of }) => models.some(of))
  return (
    <div className="models-table">
      <table>
        <thead>
          <tr>
            <th>Model</th>
            <th>A sample job</th>
            {columns.map(({ title }) => (
              <th key={title}>{title}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {models.map((model) => (
            <tr key={model.id}>
              <th scope="row">
                <ModelName model={model} mostUsed={model.id === view.mostUsed} />
              </th>
              <td data-title="A sample job">
                <SampleJob model={model} />
              </td>
              {columns.map(({ title, of }) => (
                <td key={title} data-title={title}>
                  {of(model)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

function ModelName({ model, mostUsed }: { model: LibraryFacts; mostUsed: boolean }) {
  const { id, name, logo, where } = model
  return (
    <span className="models-name">
      <Logo id={logo} size={20} />
      <a href={`#/models/${placeOfModel(id)}`}>{name}</a>
      <small>{where}</small>
      {mostUsed && <Pill>most used</Pill>}
    </span>
  )
}

function SampleJob({ model }: { model: LibraryFacts }) {
  const { amount, job } = jobPrice(model)
  return (
    <>
      {amount}
      {job && <small>{job}</small>}
    </>
  )
}
