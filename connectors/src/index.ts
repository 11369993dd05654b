export { services, servicesApp, swap } from './app.ts'
export type * from './types.ts'
export { loadWhatsapp } from './whatsapp/library.ts'
