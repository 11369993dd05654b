import { Btn, Empty, Head, Label, List, Loaded, Logo, useRead } from '#packages/ui'
import type { ModelPage as Page } from '../../engine/types.ts'
import { ModelRow } from '../library/model-row.tsx'
import { changesModels, placeOfModel } from '../views.ts'
import { KINDS } from '../words.ts'
import { In3d } from './in-3d.tsx'
import { ModelFactList } from './model-fact-list.tsx'
import { Nowhere } from './nowhere.tsx'
import { Removing } from './removing.tsx'
import { RunsOn } from './runs-on.tsx'
import { UsedBy } from './used-by.tsx'

/** All about one model, or about one place that runs it. */
export function ModelPage({ id, go }: { id: string; go(route: string): void }) {
  const reading = useRead<Page | null>(`/models/model/${encodeURIComponent(id)}`, changesModels)
  return (
    <Loaded reading={reading} doing="Reading about the model">
      {(page) =>
        page ? (
          <Model page={page} go={go} />
        ) : (
          <Empty title="This model isn’t in your library.">
            <Btn onClick={() => go('')}>See all models</Btn>
          </Empty>
        )
      }
    </Loaded>
  )
}

function Model({ page, go }: { page: Page; go(route: string): void }) {
  const { name, maker, section, logo, about, line, similar, threed, gone, pick } = page
  return (
    <>
      <Head title={name} />
      <div className="models-page">
        <header className="models-title">
          <Logo id={logo} size={32} />
          <div>
            <h1>{name}</h1>
            <p>{`${KINDS[section]} · by ${maker.name}${pick ? ' · one of our picks' : ''}`}</p>
          </div>
        </header>
        <p>{about || line}</p>
        {gone && <Nowhere id={page.id} gone={gone} go={go} />}
        <ModelFactList page={page} />
        {threed && <In3d id={page.id} threed={threed} />}
        <RunsOn runs={page.runs} />
        <UsedBy rows={page.usedBy} onPick={() => go('who')} />
        {similar.length > 0 && (
          <section className="models-kind">
            <Label>Much like it</Label>
            <List label="Much like it">
              {similar.map((card) => (
                <ModelRow key={card.id} card={card} onPick={() => go(placeOfModel(card.id))} />
              ))}
            </List>
          </section>
        )}
        <Removing id={page.id} words={page.removing} onRemoved={() => go('')} />
      </div>
    </>
  )
}
