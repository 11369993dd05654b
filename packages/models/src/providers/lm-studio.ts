import { homedir } from 'node:os'
import { join, relative, sep } from 'node:path'
import { missing, TessaryError } from '#packages/contracts'
import { platformWords, within } from '#packages/os'
import { ADDRESSES } from '../addresses.ts'
import { fileOffer, localWire } from './on-this-computer.ts'
import type { ProviderContext, ProviderDef } from './types.ts'

const ADDRESS = 'http://127.0.0.1:1234/v1'
const SITE = ADDRESSES.lmStudio.replace('https://', '')
const APP = '/Applications/LM Studio.app'

/** Models in LM Studio’s folder, run by its server. */
export const lmStudio: ProviderDef = {
  id: 'lm-studio',
  name: 'LM Studio',
  logo: 'lm-studio',
  kind: 'mac',
  role: 'model',
  way: 'files',
  tier: 'free',
  makes: ['text'],
  line: 'Files',
  connect: { how: 'detect', address: ADDRESS, install: `${ADDRESSES.lmStudio}/download` },

  async check(_conn, ctx) {
    if (!ctx.exists(APP) && !ctx.which(['lms']) && !ctx.exists(modelsFolder())) {
      throw missing(
        `LM Studio isn’t on this ${platformWords().computer}.`,
        `Get it from ${SITE}, then ask again.`,
      )
    }
    return { money: { kind: 'none' }, listed: modelsInFolder(ctx).length }
  },

  offers: async (_conn, ctx) => modelsInFolder(ctx).map(({ id, path }) => fileOffer(id, path)),

  async open(_conn, ctx, path) {
    if (!ctx.exists(path)) {
      throw new TessaryError('There is nothing at that path.', {
        fix: 'Pick where the model is, or its .gguf file.',
        status: 400,
      })
    }
    return fileOffer(modelIdAt(path), path)
  },

  words: async (_conn, ctx, model, hints) =>
    localWire(ctx, { name: lmStudio.name, address: ADDRESS, model, tools: hints?.tools ?? true }),
}

function modelsFolder() {
  return join(homedir(), '.lmstudio', 'models')
}

/** Every folder of a publisher holds one for each of its models. */
function modelsInFolder({ exists, list }: ProviderContext) {
  const folder = modelsFolder()
  const namesIn = (path: string) => list(path).filter((name) => !name.startsWith('.'))
  if (!exists(folder)) return []
  return namesIn(folder).flatMap((publisher) =>
    namesIn(join(folder, publisher)).map((model) => ({
      id: `${publisher}/${model}`,
      path: join(folder, publisher, model),
    })),
  )
}

/** A file deep inside the models folder belongs to its model there. */
function modelIdAt(path: string) {
  const folder = modelsFolder()
  if (path === folder || !within(path, folder)) return path
  return relative(folder, path).split(sep).slice(0, 2).join('/')
}
