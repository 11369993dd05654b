/** Whom a failed request went to; `studio` when Studio itself failed before or around the send. */
export type FailureVia = 'openrouter' | 'runware' | 'elevenlabs' | 'apple' | 'studio'

/** What a model service said of a failure: plain data, kept with the request and in its log. */
export interface FailureRecord {
  via: FailureVia
  /** The service’s own words, without its name, the HTTP status and any JSON around them. */
  message: string
  status?: number
  /** The service’s, the model’s own, one of Studio’s, or the system’s, such as ENOSPC. */
  code?: string
  /** OpenRouter’s `error_type`. */
  type?: string
  /** Who answered behind the service, by the name that people know. */
  upstream?: string
  /** The request field that was refused, such as "inputs.referenceVideos". */
  parameter?: string
  /** The request itself, the service’s job afterwards, or fetching the result. */
  stage?: 'send' | 'job' | 'download'
  /** Seconds. */
  retryAfter?: number
}

export type FailureKind =
  /** The service isn’t connected, or refused the key. */
  | 'key'
  /** Not enough credit at the service. */
  | 'money'
  /** Over the person’s monthly spending. */
  | 'limit'
  /** The person’s bucket for uploads isn’t set up. */
  | 'setup'
  /** A safety filter refused the request, what the model made, or something attached. */
  | 'refused'
  | 'output'
  | 'input'
  /** An attachment couldn’t be used. */
  | 'attachment'
  /** The sound that the model made was flagged as copyrighted music. */
  | 'copyright'
  /** A setting was refused. */
  | 'param'
  /** The service doesn’t offer the model, or was sent it the wrong way. */
  | 'model'
  | 'busy'
  | 'timeout'
  | 'offline'
  /** The result couldn’t be fetched, was missing, or couldn’t be read. */
  | 'download'
  | 'empty'
  | 'unreadable'
  | 'disk'
  /** The engine restarted meanwhile. */
  | 'interrupted'
  /** A program that Studio runs couldn’t be had. */
  | 'tool'
  /** A video model read the words as another task than the one picked. */
  | 'request'
  | 'provider'
  | 'unknown'

/** A failure in words for the person; the window gets it as it is. */
export interface Explanation {
  kind: FailureKind
  line: string
  /** The service’s words, unless the line already holds them. */
  said: string | null
  /** Who said it: "Luma (through Runware)". */
  by: string
  /** The refused field in our words: "the shape (width)". */
  param: string | null
  fix: string
  /** "Not charged", or what was or may be charged. */
  cost: string
  detail: string
  /** The place of the refused attachment, from 0. */
  sentIndex: number | null
  /** Seconds. */
  retryAfter: number | null
}

/** What the caller knows of the request that failed. */
export interface FailureContext {
  /** The name of the model as people know it. */
  model?: string
  /** The model’s id as it was sent. */
  id?: string
  /** The service, for a text and for a failure of Studio’s own. */
  via?: FailureVia
  /** The name of another model to suggest. */
  other?: string
  /** Whether the model runs through both OpenRouter and Runware. */
  both?: boolean
  /** US dollars. */
  charged?: number
  /** Whether `charged` is only the estimate. */
  estimated?: boolean
}
