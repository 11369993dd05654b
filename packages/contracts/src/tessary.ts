/*
 * What linked devices share: the frames they send each other, the links people paste, and the
 * sizes and times they keep to. The window and phones read it too, so nothing here needs Node;
 * keys, sealing and what is signed come from `#packages/contracts/tessary-crypto.ts`.
 */
export * from './tessary/device-forms.ts'
export * from './tessary/encodings.ts'
export * from './tessary/events.ts'
export * from './tessary/frames.ts'
export * from './tessary/handles.ts'
export * from './tessary/limits.ts'
export * from './tessary/links.ts'
export * from './tessary/names.ts'
export * from './tessary/phone-routes.ts'
export * from './tessary/relay-messages.ts'
