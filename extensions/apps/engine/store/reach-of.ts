import type { FunctionDef } from '#packages/contracts'
import { apps } from '../bound.ts'
import { withEffect } from '../mine/with-effect.ts'
import type { StoreReach } from '../types/store.ts'
import { installedHere } from './extensions-here.ts'

/** What an extension may reach; an installed one, what it declares. */
export function reachOf(id: string): StoreReach {
  const functions = apps().e.registry.list({ app: id })
  const installed = installedHere(id)
  if (!installed) return { internet: 'ours', places: placesOf(id), ...byEffect(functions) }

  const { declares } = installed
  return {
    internet: declares?.network === true,
    places: declares?.folders ?? [],
    ...byEffect(declares?.functions ?? functions),
  }
}

/** Where a built-in extension keeps things, in words. */
function placesOf(id: string): string[] {
  const storage = apps()
    .e.store.declared()
    .find((declaration) => declaration.id === id)
  if (!storage) return []
  const { work = [], own = [], cache = [], index = {}, data = {} } = storage
  const line = (place: string, folder: string) => [place, ...folder.split('/')].join(' › ')

  return [
    ...work.map((folder) => line('Your work', folder)),
    ...own.map((folder) => line('Its own place', folder)),
    ...cache.map((folder) => line('The cache', folder)),
    ...(Object.keys({ ...index, ...data }).length ? ['Its own tables'] : []),
  ]
}

function byEffect(functions: (Pick<FunctionDef, 'name'> & { effect: string[] })[]) {
  return {
    functions: functions.length,
    writes: withEffect(functions, 'makes', 'changes'),
    deletes: withEffect(functions, 'deletes'),
    sends: withEffect(functions, 'sends'),
    spends: withEffect(functions, 'spends'),
  }
}
