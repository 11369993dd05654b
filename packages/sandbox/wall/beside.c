/*
 * Two processes of our own that may stay beside the program. They are started before the wall is
 * up: no signal from behind it reaches them, and nothing there can read or change them.
 */
#define _GNU_SOURCE
#include "wall.h"

#include <err.h>
#include <errno.h>
#include <linux/seccomp.h>
#include <poll.h>
#include <signal.h>
#include <string.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

/* True in the new process. */
static bool started_beside(void) {
  /* No child like others: a program that waits for all of its children doesn't wait for this one. */
  long pid = syscall(SYS_clone, 0, 0, 0, 0, 0);
  if (pid < 0) err(EXIT_WALL, "can't start a process beside it");
  if (pid > 0) return false;
  sigset_t all;
  sigfillset(&all);
  sigprocmask(SIG_SETMASK, &all, NULL);
  if (chdir("/")) _exit(EXIT_WALL);
  return true;
}

static void close_from(unsigned first, unsigned last) {
  if (first <= last) syscall(SYS_close_range, first, last, 0);
}

/* Whoever reads the program's output must see its end. */
static void close_all_but(unsigned one, unsigned other) {
  unsigned low = one < other ? one : other;
  unsigned high = one < other ? other : one;
  if (low > 0) close_from(0, low - 1);
  close_from(low + 1, high - 1);
  close_from(high + 1, ~0U);
}

/*
 * Ends the program and all that it started as soon as it has ended itself, or whoever started it,
 * by whatever signal.
 */
void end_all_together(void) {
  pid_t starter = getppid();
  if (getpgrp() != getpid() && setpgid(0, 0)) err(EXIT_WALL, "can't make a process group");
  int above = (int)syscall(SYS_pidfd_open, starter, 0);
  int own = (int)syscall(SYS_pidfd_open, getpid(), 0);
  if (above < 0 || own < 0) err(EXIT_WALL, "can't tie it to its start");
  if (getppid() != starter) errx(EXIT_WALL, "who started it has ended");
  if (!started_beside()) {
    close(above);
    close(own);
    return;
  }

  close_all_but(above, own);
  struct pollfd ends[] = {{.fd = above, .events = POLLIN}, {.fd = own, .events = POLLIN}};
  while (poll(ends, 2, -1) < 1) continue;
  kill(0, SIGKILL);
}

/* The file that comes over the socket, or -1. */
static int receive_file(int socket) {
  char byte;
  char room[CMSG_SPACE(sizeof(int))];
  struct iovec text = {.iov_base = &byte, .iov_len = 1};
  struct msghdr message = {
      .msg_iov = &text, .msg_iovlen = 1, .msg_control = room, .msg_controllen = sizeof room};
  if (recvmsg(socket, &message, 0) < 1) return -1;
  struct cmsghdr *part = CMSG_FIRSTHDR(&message);
  int file = -1;
  if (part) memcpy(&file, CMSG_DATA(part), sizeof file);
  return file;
}

/* Tells the judge where it hears of signals. */
void hand_over(int judge, int signals) {
  char byte = 0;
  char room[CMSG_SPACE(sizeof(int))] = {0};
  struct iovec text = {.iov_base = &byte, .iov_len = 1};
  struct msghdr message = {
      .msg_iov = &text, .msg_iovlen = 1, .msg_control = room, .msg_controllen = sizeof room};
  struct cmsghdr *part = CMSG_FIRSTHDR(&message);
  part->cmsg_level = SOL_SOCKET;
  part->cmsg_type = SCM_RIGHTS;
  part->cmsg_len = CMSG_LEN(sizeof signals);
  memcpy(CMSG_DATA(part), &signals, sizeof signals);
  if (sendmsg(judge, &message, 0) != 1) err(EXIT_WALL, "can't have its signals judged");
  close(signals);
  close(judge);
}

/* Whether the signal would reach the starter, by any of its threads, its group or everybody. */
static bool reaches(pid_t starter, pid_t from, pid_t to) {
  if (to == -1 || to == getpid()) return true;
  if (to > 0) return !syscall(SYS_tgkill, starter, to, 0);
  return getpgid(starter) == (to ? -to : getpgid(from));
}

/*
 * Lets the program signal whom it likes, such as a server that an earlier command left running,
 * but not whoever started it. Gives the socket for `hand_over`.
 */
int judge_signals(void) {
  pid_t starter = getppid();
  int pair[2];
  if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, pair)) {
    err(EXIT_WALL, "can't make a pair of sockets");
  }
  if (!started_beside()) {
    close(pair[1]);
    return pair[0];
  }

  close_all_but(pair[1], pair[1]);
  int signals = receive_file(pair[1]);
  if (signals < 0) _exit(0);
  for (;;) {
    struct pollfd callers = {.fd = signals, .events = POLLIN};
    if (poll(&callers, 1, -1) < 1) continue;
    /* Nobody is left behind the wall. */
    if (!(callers.revents & POLLIN)) _exit(0);

    struct seccomp_notif call = {0};
    if (ioctl(signals, SECCOMP_IOCTL_NOTIF_RECV, &call)) continue;
    struct seccomp_notif_resp answer = {.id = call.id};
    if (reaches(starter, (pid_t)call.pid, (pid_t)call.data.args[0])) answer.error = -EPERM;
    else answer.flags = SECCOMP_USER_NOTIF_FLAG_CONTINUE;
    ioctl(signals, SECCOMP_IOCTL_NOTIF_SEND, &answer);
  }
}
