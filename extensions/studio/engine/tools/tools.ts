import type { ToolId } from '../types/tool.ts'

/** The quick tools by the names that `studio.tool` takes, each with what it does in words. */
export const TOOLS = {
  stabilise: { id: 'stabilize', words: 'Steadying' },
  loop: { id: 'loop', words: 'Making a loop' },
  speed: { id: 'speed', words: 'Changing the speed' },
  still: { id: 'still', words: 'Grabbing a still' },
  mute: { id: 'mute', words: 'Removing the sound' },
  crop: { id: 'crop', words: 'Cropping' },
  rotate: { id: 'rotate', words: 'Turning' },
  resize: { id: 'resize', words: 'Resizing' },
  compress: { id: 'compress', words: 'Compressing' },
  gif: { id: 'gif', words: 'Making a GIF' },
  'slow-mo': { id: 'slowmo', words: 'Making smooth slow-mo' },
} as const satisfies Record<string, { id: ToolId; words: string }>

export type ToolName = keyof typeof TOOLS
