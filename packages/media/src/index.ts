export { fixed } from './fixed.ts'
export { hearProgress } from './hear-progress.ts'
export { kindOfFile } from './kind-of-file.ts'
export { pictures } from './pictures.ts'
export {
  bgArgs,
  ffmpeg,
  ffprobe,
  hasVideoToolbox,
  input,
  ProcessError,
  run,
  runBytes,
  ToolMissing,
} from './programs.ts'
export type * from './types.ts'
