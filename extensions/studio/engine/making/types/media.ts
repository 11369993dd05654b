import type { Bucket } from '#packages/bucket'
import type { InputRole } from './records.ts'

/** A request’s attachments as its model takes them. */
export interface PreparedMedia {
  images: PreparedImage[]
  /** The source first. */
  videos: PreparedVideo[]
  /** Sounds to listen to, in parts. */
  audio: SoundPart[]
  /** References of a video model. */
  sounds: PreparedSound[]
  texts: { label: string; text: string }[]
  /** The service’s job that the model goes on from: that clip isn’t sent. */
  previousJobId?: string
  /** The clip that is continued or changed, whole. */
  source?: { path: string; width: number; height: number; duration: number }
}

/** An attachment that the prompt may name: "@1", "@3.1". */
interface Nameable {
  tokens: string[]
  /** Absent where only the model’s own kind tells what it is for. */
  role?: InputRole
}

export interface PreparedImage extends Nameable {
  dataUrl: string
  width: number
  height: number
  bytes: number
}

/** What is uploaded to the person’s bucket. */
interface Uploaded {
  /** Absolute. */
  path: string
  /** The link that the service is given, once it was uploaded. */
  url?: string
  /** The same for the same source and settings, so that it isn’t uploaded twice. */
  prepId: string
  bytes: number
}

export interface PreparedVideo extends Nameable, Uploaded {
  /** For a model that takes clips inside the request. */
  dataUrl?: string
  width: number
  height: number
  duration: number
}

export interface PreparedSound extends Nameable, Uploaded {
  seconds: number
  contentType: 'audio/mpeg'
}

export interface SoundPart {
  /** Empty for a model of this Mac. */
  base64: string
  format: 'mp3'
  seconds: number
  /** Where in the sound it begins. */
  offset: number
  bytes: number
  path: string
}

/** An upload that is no longer needed, until its bucket says that it is gone. */
export interface PendingDelete {
  key: string
  /** The bucket that was set up then, and its service: another’s 404 says nothing. */
  bucket: string | null
  endpoint: string | null
  project: string
  at: number
  attempts: number
}

/** The person’s bucket, and how Studio uses it. */
export interface UploadsConfig extends Bucket {
  /** What every upload’s key begins with. */
  prefix: string
  /** How long a link lasts. */
  ttlSeconds: number
}
