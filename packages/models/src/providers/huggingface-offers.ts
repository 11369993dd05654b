import { upperFirst } from '#packages/contracts'
import { makerOf } from '../facts/makers.ts'
import { tokenPrice } from '../facts/prices.ts'
import { cheapestOf, type Server } from './huggingface-router.ts'
import type { Offer } from './types.ts'

const SERVERS: ReadonlyMap<string, string> = new Map([
  ['featherless-ai', 'Featherless'],
  ['fireworks-ai', 'Fireworks'],
  ['hf-inference', 'Hugging Face'],
  ['sambanova', 'SambaNova'],
  ['nebius', 'Nebius'],
  ['novita', 'Novita'],
  ['together', 'Together'],
  ['groq', 'Groq'],
  ['cerebras', 'Cerebras'],
  ['hyperbolic', 'Hyperbolic'],
  ['nscale', 'Nscale'],
  ['scaleway', 'Scaleway'],
  ['ovhcloud', 'OVHcloud'],
  ['baseten', 'Baseten'],
  ['cohere', 'Cohere'],
  ['publicai', 'Public AI'],
  ['zai', 'Z.ai'],
])

/** A model as the hub describes it. */
export interface HubModel {
  id: string
  pipeline_tag?: string
  downloads?: number
  lastModified?: string
  createdAt?: string
}

/** A model with the services that run it now; without any nobody can ask it. */
export function hubOffer(model: HubModel, servers: Server[]): Offer {
  const { id, pipeline_tag, downloads, lastModified, createdAt } = model
  const tokens = cheapestOf(servers)
  const sees = pipeline_tag === 'image-text-to-text'
  return {
    id,
    name: id.slice(id.lastIndexOf('/') + 1),
    section: 'text',
    ...makerOf({ id, name: '' }),
    takes: sees ? ['words', 'pictures'] : ['words'],
    makes: ['words'],
    price: (tokens && tokenPrice('text', tokens)) ?? null,
    ...(tokens && { tokens }),
    through: servers.map(({ provider }) => serverName(provider)),
    inference: servers.length > 0,
    ...(downloads !== undefined && { downloads }),
    ...(lastModified && { updated: Date.parse(lastModified) }),
    ...(createdAt && { created: Math.floor(Date.parse(createdAt) / 1000) }),
  }
}

function serverName(server: string) {
  return SERVERS.get(server) ?? upperFirst(server)
}
