"""Model calls. They use the person's accounts, count into the run and keep to the monthly limit."""

from ._channel import call


def ask(model, prompt, system=None, max_tokens=None):
    """The answer's text."""
    return call("models.ask", model=model, prompt=prompt, system=system, max_tokens=max_tokens)


def many(model, prompts, system=None, max_tokens=None):
    """The answers in the order of the prompts. `Refused` has those that came before a limit."""
    return call("models.many", model=model, prompts=[*prompts], system=system, max_tokens=max_tokens)


def list():
    """The models that can be asked, each with its id and price."""
    return call("models.list")


def estimate(model, prompts=1):
    """What so many prompts would cost, or these."""
    return call("models.estimate", model=model, prompts=prompts if isinstance(prompts, int) else [*prompts])
