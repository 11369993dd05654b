export type * from './types/files.ts'
export type * from './types/offers.ts'
export type * from './types/reads.ts'
export type * from './types/records.ts'
