import type { LookupFunction } from 'node:net'

type Dispatcher = new (options: {
  headersTimeout: number
  bodyTimeout: number
  connect?: { lookup: LookupFunction }
}) => object

/**
 * For the `dispatcher` option of Node’s fetch: connections without its two time limits. Left
 * alone it drops a request after 300 s without headers, or between two pieces of a body; a slow
 * piece of paid work would then be paid for and lost. `lookup` finds the addresses of a host.
 *
 * It must come from the very undici that Node’s fetch is made of: the fetch of another version
 * refuses it. Node offers that class only by the dispatcher it uses itself.
 */
export function patientDispatcher(lookup?: LookupFunction): object {
  // Node makes its dispatcher when the first of the fetch classes is used.
  new Headers()
  // What a dispatcher must offer changed with undici 8, and its name with it.
  const form = Number.parseInt(process.versions.undici ?? '', 10) >= 8 ? 2 : 1
  const usual = Reflect.get(globalThis, Symbol.for(`undici.globalDispatcher.${form}`))
  const Dispatcher = usual.constructor as Dispatcher
  return new Dispatcher({
    headersTimeout: 0,
    bodyTimeout: 0,
    ...(lookup && { connect: { lookup } }),
  })
}
