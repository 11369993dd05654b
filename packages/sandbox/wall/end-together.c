/*
 * A process of our own that stays beside the program, to end all that is left of it. It is started
 * before the wall is up: no signal from behind it reaches it, nothing there can read or change it.
 */
#define _GNU_SOURCE
#include "wall.h"

#include <err.h>
#include <poll.h>
#include <signal.h>
#include <sys/syscall.h>
#include <unistd.h>

/* Both included. */
static void close_between(unsigned first, unsigned last) {
  if (first <= last) syscall(SYS_close_range, first, last, 0);
}

/* Whoever reads the program's output must see its end. */
static void close_all_but(unsigned one, unsigned other) {
  unsigned low = one < other ? one : other;
  unsigned high = one < other ? other : one;
  if (low > 0) close_between(0, low - 1);
  close_between(low + 1, high - 1);
  close_between(high + 1, ~0U);
}

/*
 * Ends the program and all that it started as soon as it has ended itself, or whoever started it,
 * by whatever signal.
 */
void end_together(void) {
  pid_t starter = getppid();
  if (getpgrp() != getpid() && setpgid(0, 0)) err(EXIT_WALL, "can't make a process group");
  int above = (int)syscall(SYS_pidfd_open, starter, 0);
  int own = (int)syscall(SYS_pidfd_open, getpid(), 0);
  if (above < 0 || own < 0) err(EXIT_WALL, "can't tie it to its start");
  if (getppid() != starter) errx(EXIT_WALL, "who started it has ended");
  /* No child like others: whoever waits for all of its children doesn't wait for this one. */
  long pid = syscall(SYS_clone, 0, 0, 0, 0, 0);
  if (pid < 0) err(EXIT_WALL, "can't start a process beside it");
  if (pid > 0) {
    close(above);
    close(own);
    return;
  }

  sigset_t all;
  sigfillset(&all);
  sigprocmask(SIG_SETMASK, &all, NULL);
  close_all_but(above, own);
  if (chdir("/")) _exit(EXIT_WALL);
  struct pollfd ends[] = {{.fd = above, .events = POLLIN}, {.fd = own, .events = POLLIN}};
  while (poll(ends, 2, -1) < 1) continue;
  kill(0, SIGKILL);
}
