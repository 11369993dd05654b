import { present } from '#packages/contracts'
import type { Way } from '#packages/engine'
import type { ConnectCode, ConnectCore, ShownWay, SignIns } from '../types.ts'
import { fieldsOf } from './fields.ts'
import { ghSheet, gogSheet } from './program-sheets.ts'

/** What a service’s sheet in Settings shows of its ways. */
export function sheets(core: ConnectCore, signIns: SignIns): Pick<ConnectCode, 'ways' | 'howTo'> {
  const { catalogue, accounts } = core

  async function shown(service: string, way: Way): Promise<ShownWay> {
    const { action, env: _, stores: __, look: ___, steps = [], ...words } = way
    const sheet: ShownWay = {
      ...words,
      steps: steps.map(({ env: _, ...step }) => step),
      ready: true,
    }
    if (action === 'gh') return { ...sheet, ...ghSheet(await signIns.ghNow()) }
    if (action !== 'gog') return sheet
    const answer = await signIns.gogNow(true)
    const through = accounts.rows(service).find((row) => row.way === way.id)
    return { ...sheet, ...gogSheet(answer, through && (through.tool ?? through.account)) }
  }

  return {
    async ways(service) {
      core.def(service)
      return Promise.all(catalogue.waysOf(service).map((way) => shown(service, way)))
    },

    howTo(service) {
      const { name } = core.def(service)
      const way = catalogue.wayOf(service)
      const page = pageOf(way)
      if (way?.action !== 'paste') {
        const { start = `Connect ${name}`, minutes = 1 } = way ?? {}
        return { kind: 'browser', button: start, minutes, page: page ?? `${service}.com` }
      }
      return present({
        kind: 'key',
        minutes: way.minutes,
        page,
        steps: (way.steps ?? []).map(({ text }) => text),
        fields: fieldsOf(way).map(({ label = 'Your key', starts, hint }) =>
          present({ label, starts, hint }),
        ),
      })
    },
  }
}

/** The host of the first page that the way opens. */
function pageOf(way?: Way) {
  const open = way?.steps?.find((step) => step.open)?.open
  return open && new URL(open).host.replace(/^www\./, '')
}
