import { Btn, go, Head, Pill, Press } from '#packages/ui'
import type { DesignDetail, OptionEntry } from '../../engine/types/views.ts'
import { Picture } from '../live/picture.tsx'
import { place } from '../places.ts'
import type { OpenDesign } from '../views.ts'

/** Several answers to one request, side by side, until one is picked. */
export function Compare({ design, open }: { design: DesignDetail; open: OpenDesign }) {
  const { id, options } = design
  const back = () => go(place(id))
  if (!options) return
  const leave = async () => {
    await open.post(['options', 'dismiss'])
    back()
  }
  return (
    <div className="design-page wide">
      <Head title={design.name}>
        <Btn kind="quiet sm" onClick={back}>
          Later
        </Btn>
      </Head>
      <header>
        <h1>Which one?</h1>
        <p>{options.request}</p>
      </header>
      <ul className="design-options">
        {options.options.map((option) => (
          <Option
            key={option.id}
            design={design}
            option={option}
            onPick={async () => {
              await open.post('pick', { option: option.id })
              back()
            }}
          />
        ))}
      </ul>
      <div>
        <Press kind="quiet sm" label="Take none of them" onPress={leave} />
      </div>
    </div>
  )
}

function Option(props: { design: DesignDetail; option: OptionEntry; onPick(): Promise<unknown> }) {
  const { design, option, onPick } = props
  const { k, line, changes, screens, error } = option
  const ids = screens.length > 0 ? screens : design.screens.slice(0, 1).map(({ id }) => id)
  return (
    <li>
      <h2>Option {k}</h2>
      {error ? (
        <p className="k-wrong">{error}</p>
      ) : (
        <>
          {line !== `Option ${k}` && <p>{line}</p>}
          <div className="design-option-shots">
            {ids.map((id) => {
              const screen = design.screens.find((one) => one.id === id)
              const query = new URLSearchParams({ option: option.id, target: design.on })
              return (
                <figure key={id}>
                  <Picture
                    src={`/design/shot/${design.id}/${encodeURIComponent(id)}?${query}`}
                    size={screen?.size}
                    alt=""
                  />
                  <figcaption>{screen?.name ?? <Pill>New: {id}</Pill>}</figcaption>
                </figure>
              )
            })}
          </div>
          {changes.some((change) => change !== line) && (
            <ul className="design-changes">
              {changes.map((change) => (
                <li key={change}>{change}</li>
              ))}
            </ul>
          )}
          <Press label={`Take option ${k}`} onPress={onPick} />
        </>
      )}
    </li>
  )
}
