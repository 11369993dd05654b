/** A bucket of the person’s own, on Amazon S3 or any service that speaks as it does. */
export interface Bucket {
  bucket: string
  accessKeyId: string
  /** It only ever signs. */
  secretAccessKey: string
  region: string
  /** The address of another service than Amazon’s; of it only scheme, host and port count. */
  endpoint?: string
}
