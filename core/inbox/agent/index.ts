export { maker as agent } from './automations/maker.ts'
