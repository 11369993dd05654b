export { presign } from './presign.ts'
export { type S3Options, s3 } from './s3.ts'
export type * from './types.ts'
export { type Place, where } from './where.ts'
