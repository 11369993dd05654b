export { type GitAnswer, git, gitSync, tryGit } from './git.ts'
export * from './worktrees.ts'
