/** Names of members whose values are never kept. */
export const SECRET_FIELD =
  /^(?:authorization|proxy-authorization|cookie|set-cookie|x-api-key|api[-_]?key|(?:access|refresh|id)[-_]?token|client[-_]?secret|secret|password|passwd|token|bearer|private[-_]?key|key)$/i

/** Names of members that hold another value at each request. */
export const NONCE_FIELD = /^(?:nonce|cnonce|code[-_]?(?:verifier|challenge))$/i

/** Beside these, `state` is such a value too. */
export const SIGN_IN_FIELD = /^(?:code[-_]challenge|redirect[-_]uri)$/i
