import { homedir } from 'node:os'
import { join } from 'node:path'
import { missing, TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { ADDRESSES } from '../addresses.ts'
import { fileOffer, localWire } from './on-this-computer.ts'
import type { ProviderContext, ProviderDef } from './types.ts'

const ADDRESS = 'http://127.0.0.1:8080/v1'
const COMMUNITY = 'models--mlx-community--'

/** Models in the shared cache that MLX’s server runs; it takes no tools. */
export const mlx: ProviderDef = {
  id: 'mlx',
  name: 'MLX',
  logo: 'mlx',
  kind: 'mac',
  role: 'model',
  way: 'files',
  tier: 'free',
  makes: ['text'],
  line: 'Files',
  connect: { how: 'detect', address: ADDRESS, install: ADDRESSES.mlx },

  async check(_conn, ctx) {
    if (!ctx.which(['mlx_lm.server'])) {
      throw missing(
        `MLX isn’t on this ${platformWords().computer}.`,
        'Install it with pip install mlx-lm, then ask again.',
      )
    }
    return { money: { kind: 'none' }, listed: modelsInCache(ctx).length }
  },

  offers: async (_conn, ctx) =>
    modelsInCache(ctx).map(({ id, path }) => fileOffer(id, path, { tools: false })),

  async open(_conn, ctx, path) {
    if (!ctx.exists(join(path, 'config.json'))) {
      throw new TessaryError('That place isn’t an MLX model.', {
        fix: 'Pick the place that holds its config.json and weights.',
        status: 400,
      })
    }
    return fileOffer(path, path, { tools: false })
  },

  words: async (_conn, ctx, model) =>
    localWire(ctx, { name: mlx.name, address: ADDRESS, model, tools: false }),
}

function modelsInCache({ exists, list }: ProviderContext) {
  const cache = join(homedir(), '.cache', 'huggingface', 'hub')
  if (!exists(cache)) return []
  return list(cache)
    .filter((name) => name.startsWith(COMMUNITY))
    .map((name) => ({
      id: name.replace('models--', '').replace('--', '/'),
      path: join(cache, name),
    }))
}
