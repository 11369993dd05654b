/* What the parts of tessary-wall.c share. */
#include <stdbool.h>
#include <sys/types.h>

/* As the shell has them: our own failure, a program that can't be started, one that isn't there. */
#define EXIT_WALL 125
#define EXIT_CANT_START 126
#define EXIT_NOT_FOUND 127

struct limits {
  /* It may open connections. */
  bool net;
  /* It takes no port of this computer. */
  bool no_port;
  /* All that it starts stays in its process group and ends with it. */
  bool alone;
  /* What would change modes, owners and attributes does nothing, and says that it did. */
  bool keep_modes;
  /* Descriptor 3 stays open. */
  bool pipe;
  /* Landlock keeps it from the sockets that lie in folders. */
  bool guards_sockets;
  /* Landlock lets it signal nobody outside. */
  bool guards_signals;
};

/* calls.c: shuts system calls, for this process and all that it starts. */
void shut_calls(struct limits limits);

/* end-together.c: has all that the program starts end with it, and it with whoever started it. */
void end_together(void);
