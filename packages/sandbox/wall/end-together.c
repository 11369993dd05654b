/*
 * A process of our own that stays beside the program, to end all that is left of it, and to answer
 * the calls that the filter hands over. It is started before the wall is up: no signal from behind
 * it reaches it, nothing there can read or change it.
 */
#define _GNU_SOURCE
#include "open-file.h"
#include "wall.h"

#include <err.h>
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

/* Whoever reads the program's output must see its end. These become the files 0, 1 and so on. */
static void keep_only(int *files, int count) {
  for (int i = 0; i < count; i++) files[i] = fcntl(files[i], F_DUPFD, count);
  for (int i = 0; i < count; i++) files[i] = dup2(files[i], i);
  syscall(SYS_close_range, count, ~0U, 0);
}

void hand_over(int to, int file) {
  if (send_file(to, file)) err(EXIT_WALL, "can't hand over its calls");
  close(file);
}

/* -1 when the program has started, or failed to, without handing one over. */
static int file_from(int from) {
  int file = receive_file(from, 0);
  close(from);
  return file;
}

/*
 * Ends the program and all that it started as soon as it has ended itself, or whoever started it,
 * by whatever signal.
 */
int end_together(void) {
  pid_t starter = getppid();
  if (getpgrp() != getpid() && setpgid(0, 0)) err(EXIT_WALL, "can't make a process group");
  int above = (int)syscall(SYS_pidfd_open, starter, 0);
  int own = (int)syscall(SYS_pidfd_open, getpid(), 0);
  if (above < 0 || own < 0) err(EXIT_WALL, "can't tie it to its start");
  if (getppid() != starter) errx(EXIT_WALL, "who started it has ended");
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) err(EXIT_WALL, "can't speak to it");
  /* No child like others: whoever waits for all of its children doesn't wait for this one. */
  long pid = syscall(SYS_clone, 0, 0, 0, 0, 0);
  if (pid < 0) err(EXIT_WALL, "can't start a process beside it");
  if (pid > 0) {
    close(above);
    close(own);
    close(ends[0]);
    return ends[1];
  }

  sigset_t all;
  sigfillset(&all);
  sigprocmask(SIG_SETMASK, &all, NULL);
  int files[] = {above, own, ends[0]};
  keep_only(files, 3);
  if (chdir("/")) _exit(EXIT_WALL);
  struct pollfd waits[] = {{.fd = files[0], .events = POLLIN},
                           {.fd = files[1], .events = POLLIN},
                           {.fd = file_from(files[2]), .events = POLLIN}};
  while (!waits[0].revents && !waits[1].revents) {
    if (poll(waits, 3, -1) < 1) continue;
    if (waits[2].revents & POLLIN) answer_call(waits[2].fd);
    /* Nobody is left who could call. */
    else if (waits[2].revents) waits[2].fd = -1;
  }
  kill(0, SIGKILL);
  _exit(0);
}
