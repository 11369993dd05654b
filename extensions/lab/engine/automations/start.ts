import { notBuilt } from '../not-built.ts'

/** Joins the automations to the Lab’s events, their clocks and ended jobs. */
export function startAutomations() {
  notBuilt('starting the automations')
}

export function stopAutomations() {
  notBuilt('stopping the automations')
}
