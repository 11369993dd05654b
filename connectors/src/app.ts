import { type AppRecord, type Engine, inEngine } from '#packages/engine'
import { bound, swapped } from './bound.ts'
import { SERVICE_LOGOS } from './catalogue/logos.ts'
import { connectionsHook } from './connections-hook.ts'
import { fn as add } from './functions/add.ts'
import { fn as list } from './functions/list.ts'
import { fn as remove } from './functions/remove.ts'
import { fn as tools } from './functions/tools.ts'
import { declareOffers } from './offers.ts'
import { mcpRoutes } from './routes/mcp-routes.ts'
import { serviceRoutes } from './routes/service-routes.ts'
import { storages } from './storage.ts'
import type { Seams, Services } from './types.ts'

/** The connect code’s own app: it mounts between the apps and the connectors. */
export const servicesApp: AppRecord = {
  id: 'services',
  prefixes: ['connectors'],
  storage: storages,
  functions: [list, add, tools, remove],
  logos: SERVICE_LOGOS,
  lines: { connectors: 'what is connected; add MCP servers, APIs' },
  routes(door) {
    serviceRoutes(door)
    mcpRoutes(door)
  },
  start(e) {
    services(e).fromEnv()
    bound().own.start()
    declareOffers(e, services(e))
  },
  reset() {
    bound().own.reset()
    bound().services.reset()
  },
}

/**
 * The connect code of an engine, made at the first call; that also fills `hooks.connections`. Every
 * call takes in the connector folders that were loaded since.
 */
export function services(e: Engine): Services {
  const { services, adopt } = inEngine(e, bound)
  adopt()
  e.hooks.connections ??= connectionsHook(services)
  return services
}

/** Takes a flow’s stand-ins for one engine, before `services`. */
export function swap(e: Engine, seams: Seams): void {
  inEngine(e, swapped).seams = seams
}
