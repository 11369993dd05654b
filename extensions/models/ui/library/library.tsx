import { useState } from 'react'
import type { Section } from '#packages/models'
import {
  Btn,
  Empty,
  Failed,
  Head,
  Loaded,
  go as lead,
  type OwnScreenProps,
  Search,
} from '#packages/ui'
import type { LibraryView } from '../../engine/types.ts'
import { useLibrary } from '../views.ts'
import { isKind, KINDS } from '../words.ts'
import { holdsWords, runsAt } from './filter-cards.ts'
import { KindSection } from './kind-section.tsx'

type LibraryProps = Pick<OwnScreenProps, 'go'> & {
  /** Only the models of one kind, or of one place that runs them. */
  kind?: string
  at?: string
}

/** The person’s models by kind: what each is for, where it runs and what a job costs there. */
export function LibraryPage(props: LibraryProps) {
  const reading = useLibrary()
  return (
    <Loaded reading={reading} doing="Reading your models">
      {(library) => <Library library={library} {...props} />}
    </Loaded>
  )
}

function Library({ library, kind, at, go }: LibraryProps & { library: LibraryView }) {
  const [words, setWords] = useState('')
  const place = library.places.find(({ id }) => id === at)
  // A provider that was removed, or a cut address.
  const isNowhere = at === undefined ? kind !== undefined && !isKind(kind) : !place
  const cards = library.models.filter(
    (card) =>
      (!isKind(kind) || card.section === kind) &&
      (!place || runsAt(card, place)) &&
      holdsWords(card, words),
  )
  const runsNone = library.models.every(({ badges }) => badges.length === 0)
  const isOpen = runsNone || words !== '' || place?.kind === 'nothing'
  const title = isKind(kind) ? KINDS[kind] : (place?.name ?? 'All models')
  const kinds = [...Map.groupBy(cards, ({ section }) => section)] as [Section, typeof cards][]
  if (isNowhere) {
    return (
      <Empty title="There is nothing at this place.">
        <Btn onClick={() => go('')}>See all models</Btn>
      </Empty>
    )
  }
  return (
    <>
      <Head title={place?.kind === 'nothing' ? 'Models that run nowhere now' : title} />
      <div className="models-page wide">
        {runsNone && (
          <section className="models-none">
            <p>None of these runs yet. Connect somebody who runs them.</p>
            <Btn kind="go" onClick={() => lead('#/settings/accounts/add/models')}>
              Connect a model
            </Btn>
          </section>
        )}
        {place?.failed && (
          <Failed
            problem={{ line: place.failed }}
            fix={{
              label: `Look at ${place.name}`,
              onClick: () => lead(`#/settings/accounts/add/${encodeURIComponent(place.id)}`),
            }}
          />
        )}
        <Search value={words} onChange={setWords} placeholder="Find a model" />
        {kinds.map(([section, of]) => (
          <KindSection
            key={section}
            kind={section}
            cards={of}
            mostUsed={library.mostUsed}
            open={isOpen || (isKind(kind) && of.every(({ badges }) => badges.length === 0))}
            go={go}
          />
        ))}
        {cards.length === 0 &&
          (words ? (
            <Empty title="No model by that name." line="There may be one to add.">
              <Btn onClick={() => go('add')}>Add a model</Btn>
            </Empty>
          ) : (
            <Empty title="None of your models runs here.">
              <Btn onClick={() => go('add')}>Add a model</Btn>
            </Empty>
          ))}
      </div>
    </>
  )
}
