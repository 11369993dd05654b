export { type GitAnswer, git, tryGit } from './git.ts'
export * from './worktrees.ts'
