import { use, useMemo } from 'react'
import type { KnownHere } from '../api/known.ts'
import { addressOf, go, type Place, routeOf } from '../api/place.ts'
import { useReach } from '../api/reach.ts'
import type { OwnScreenModule } from '../api/screen.ts'
import { Btn } from '../kit/btn.tsx'
import { Empty } from '../kit/empty.tsx'
import { Columns } from './columns.tsx'
import { ExtensionScreen } from './extension/extension-screen.tsx'
import { loadScreen } from './load-screen.ts'
import { Stage } from './stage.tsx'

/** The screen of one workspace, whoever it is of. */
export function Workspace({ at, identities }: { at: Place; identities?: KnownHere }) {
  const { id, route } = at
  const { name = '', logo, what } = identities?.extensions.find((one) => one.id === id) ?? {}
  const loading = loadScreen(id)
  if (loading) return <BuiltIn name={name} loading={loading} id={id} route={route} />
  if (!identities) return <Stage name="">{null}</Stage>

  const from = identities.installed.includes(id)
    ? 'installed'
    : identities.local.includes(id) && 'mine'
  if (from) return <ExtensionScreen id={id} name={name} logo={logo} from={from} route={route} />

  return (
    <Stage name={name}>
      {what ? (
        <Empty title={`${what}.`} />
      ) : (
        <Empty title="There is nothing at this place now.">
          {/* An extension that is off, or that a save has just broken, says there why. */}
          <Btn onClick={() => go(`#/apps/${routeOf(id)}`)}>Look for it in Extensions</Btn>
        </Empty>
      )}
    </Stage>
  )
}

function BuiltIn(props: Place & { name: string; loading: Promise<OwnScreenModule> }) {
  const { name, loading, id, route } = props
  const { read, call, go } = useReach()
  const at = useMemo(
    () => ({ route, read, call, go: (to: string) => go(addressOf({ id, route: to })) }),
    [id, route, read, call, go],
  )
  return <Columns name={name} screen={use(loading)} at={at} />
}
