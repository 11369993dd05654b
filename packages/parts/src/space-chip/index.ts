export { SpaceChip } from './space-chip.tsx'
export { spaceColour } from './space-colour.ts'
