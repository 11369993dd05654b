import { defineEngine } from '#packages/engine'
import { failUnfinished, resumeMachines } from './machines/resume.ts'
import { routes } from './routes.ts'
import { compute } from './state/compute.ts'
import { inBackground } from './state/in-background.ts'

export const engine = defineEngine({
  routes,
  start() {
    const { e } = compute()
    failUnfinished()
    // A recorded day is played back without them.
    if (e.flow) return
    // Nobody waits for it: a provider’s virtual machine may have to start.
    e.computer.onceOwn(() => inBackground('taking up the machines', resumeMachines))
  },
})
