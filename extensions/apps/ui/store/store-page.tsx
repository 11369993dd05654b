import type { Identity } from '#packages/engine'
import { STANDINGS, sentence } from '#packages/parts/src/standing/index.ts'
import {
  Btn,
  Empty,
  go,
  Head,
  hasScreen,
  Label,
  Loaded,
  Pill,
  routeOf,
  useKnown,
  useRead,
} from '#packages/ui'
import type { ExtensionPage, InstalledCard } from '../../engine/types/store.ts'
import { HOME } from '../places.ts'
import { RailPress } from '../rail-press.tsx'
import { Title } from '../title.tsx'
import { changesStore, useStore } from '../views.ts'
import { askWords } from './ask-words.ts'
import { StoreReachFacts } from './store-reach.tsx'
import { Works } from './works.tsx'

/** What an extension is for, what one can ask it, and what it works with and may reach. */
export function StorePage({ id }: { id: string }) {
  const reading = useRead<ExtensionPage | null>(
    `/apps/page/${encodeURIComponent(id)}`,
    changesStore,
  )
  const here = useKnown()
  const identity = here?.extensions.find((one) => one.id === id)
  return (
    <Loaded reading={reading} doing="Reading about the extension">
      {(page) => (page && identity ? <Page page={page} identity={identity} /> : <NotOn id={id} />)}
    </Loaded>
  )
}

function Page({ page, identity }: { page: ExtensionPage; identity: Identity }) {
  const { id, about, can, works, ours, reach } = page
  const { name, logo, group, rail } = identity
  const hasOwnScreen = useKnown()?.installed.includes(id)
  return (
    <>
      <Head title={name} />
      <div className="apps-page">
        <Title
          logo={logo}
          name={name}
          line={`${group} · ${ours ? 'came with The Tessary' : 'installed by you'}`}
        >
          {rail === 'fixed' && <span className="apps-quiet">Always on the rail</span>}
          {rail === 'pinnable' && <RailPress id={id} />}
          {(hasScreen(id) || hasOwnScreen) && (
            <Btn kind="go sm" onClick={() => go(`#/${routeOf(id)}`)}>
              Open
            </Btn>
          )}
        </Title>
        <p>{about}</p>
        {can.length > 0 && (
          <section>
            <Label>What you can ask of it</Label>
            <ul className="apps-can">
              {can.map((line) => (
                <li key={line}>{askWords(line)}</li>
              ))}
            </ul>
          </section>
        )}
        <Works works={works} />
        <section>
          <Label>What it may reach</Label>
          <StoreReachFacts reach={reach} />
        </section>
        {!ours && (
          <div>
            <Btn kind="sm" onClick={() => go('#/settings/installed')}>
              Switch it off or remove it
            </Btn>
          </div>
        )}
      </div>
    </>
  )
}

/** One that was installed has a page only while it is on. */
function NotOn({ id }: { id: string }) {
  return (
    <Loaded reading={useStore()} doing="Reading the store">
      {({ installed }) => {
        const card = installed.find((one) => one.id === id)
        return card ? (
          <Installed card={card} />
        ) : (
          <Empty title="There is no such extension.">
            <Btn onClick={() => go(HOME)}>See all extensions</Btn>
          </Empty>
        )
      }}
    </Loaded>
  )
}

function Installed({ card }: { card: InstalledCard }) {
  const { name, what, logo, state, line } = card
  const { tone, words } = STANDINGS[state]
  return (
    <>
      <Head title={name} />
      <div className="apps-page">
        <Title logo={logo} name={name} line="Installed by you">
          <Pill tone={tone}>{words}</Pill>
        </Title>
        <p>{what}</p>
        {line && <p className={tone === 'bad' ? 'k-wrong' : undefined}>{sentence(line)}</p>}
        <div>
          <Btn onClick={() => go('#/settings/installed')}>See what it asks for</Btn>
        </div>
      </div>
    </>
  )
}
