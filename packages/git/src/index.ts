export { type GitAnswer, git } from './git.ts'
export * from './worktrees.ts'
