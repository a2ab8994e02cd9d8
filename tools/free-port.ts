import { createServer } from 'node:net';

export async function freePort(wanted = Number(process.env.PORT ?? 4300)): Promise<number> {
  let port = wanted;
  while (!(await isFree(port))) port++;
  if (port !== wanted) console.log(`Port ${wanted} is already in use. Using port ${port} instead.`);
  return port;
}

function isFree(port: number): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const server = createServer();
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(false);
      else reject(error);
    });
    // Resolves only after the server has closed, so that the caller can listen on the port.
    server.listen(port, '127.0.0.1', () => server.close(() => resolve(true)));
  });
}
