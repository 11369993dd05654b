import type { TestContext } from 'node:test'
import { engine, inEngine } from '#packages/engine'

/** Runs a test’s calls in one engine, which ends their processes with the test. */
export function testRenderer(t: TestContext): <T>(work: () => T) => T {
  const e = engine({ quiet: true, env: {}, memory: true })
  t.after(() => e.close())
  return (work) => inEngine(e, work)
}
