import { maker } from './automations/maker.ts'
import { agent } from './follow-ups/agent.ts'

export { agent }

export const agents = [agent, maker]
