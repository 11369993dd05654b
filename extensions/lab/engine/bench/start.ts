import { lab } from '../state/lab.ts'
import { theBench } from './bench.ts'

/** Removes environments that nobody used for a month, and gets Python ready in the background. */
export function startBench() {
  const { e, options } = lab()
  if (e.store.memory) return
  const bench = theBench()
  void bench.sweep()
  bench.start({ install: options.install ?? true })
}

export function stopBench() {
  if (!lab().e.store.memory) theBench().stop()
}
