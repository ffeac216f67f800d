@rem Lets the "exec" of the npm scripts, which hands signals to the host itself, work in cmd.exe too.
@%*
