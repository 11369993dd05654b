/*
 * What linked devices sign, seal and hash. It needs `node:crypto`, so the window can’t load it:
 * import it as `#packages/contracts/tessary-crypto.ts`. Frames, links and limits are in the index.
 */
export * from './src/tessary/backup.ts'
export * from './src/tessary/backup-head.ts'
export * from './src/tessary/backup-names.ts'
export * from './src/tessary/chain.ts'
export * from './src/tessary/chain-heads.ts'
export * from './src/tessary/delivery-marks.ts'
export * from './src/tessary/device-keys.ts'
export {
  type FrameSessionsOptions,
  makeFrameSessions,
  type OpenedFrame,
} from './src/tessary/frame-sessions.ts'
export * from './src/tessary/group.ts'
export * from './src/tessary/group-merge.ts'
export * from './src/tessary/group-presses.ts'
export {
  type GroupKeys,
  type GroupSigner,
  type VerifiedGroup,
  verifyChange,
  verifyFrom,
  verifyGroup,
} from './src/tessary/group-rules.ts'
export * from './src/tessary/handshake.ts'
export * from './src/tessary/key-file.ts'
export * from './src/tessary/lite-joins.ts'
export * from './src/tessary/message.ts'
export * from './src/tessary/message-check.ts'
export * from './src/tessary/message-files.ts'
export * from './src/tessary/proofs.ts'
export * from './src/tessary/reactions.ts'
export {
  type FrameOptions,
  NONCE,
  open,
  openFrame,
  type StaticFrameOptions,
  seal,
  sealKey,
  signedFrame,
} from './src/tessary/sealing.ts'
export * from './src/tessary/session-frames.ts'
export * from './src/tessary/signed-requests.ts'
