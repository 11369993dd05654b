import { Failed, Head, usePress } from '#packages/ui'
import { Page } from '../../page.tsx'
import { pressesOf, type TessaryView, useTessary } from '../../views.ts'
import { Joined } from './joined.tsx'
import { Offered } from './offered.tsx'
import { StartPairing } from './start-pairing.tsx'
import { WayIn } from './way-in.tsx'
import { endedWords } from './words.ts'

/** One new device at a time: how it comes, then whether it is the right one. */
export function PairingPage({ view, go }: { view: TessaryView; go(route: string): void }) {
  const { pairing, origin } = view
  const press = pressesOf(useTessary())
  const pressing = usePress()
  const pair = (step: string, body?: object) => pressing.press(() => press(['pair', step], body))
  const shared = { pair, busy: pressing.busy }
  return (
    <Page>
      <Head title="Add a device" />
      {pairing?.state === 'joined' && pairing.joined && <Joined device={pairing.joined} go={go} />}
      {pairing?.state === 'open' && <WayIn pairing={pairing} origin={origin} {...shared} />}
      {pairing?.state === 'offered' && pairing.offer && (
        <Offered key={pairing.offer.id} pairing={pairing} offer={pairing.offer} {...shared} />
      )}
      {pairing && endedWords(pairing) && (
        <p className="tessary-doubt" role="status">
          {endedWords(pairing)}
        </p>
      )}
      <Failed problem={pressing.problem} />
      {pairing?.state !== 'open' && pairing?.state !== 'offered' && <StartPairing {...shared} />}
    </Page>
  )
}
