import { defineConfig } from 'vitest/config';

/** The configuration for unit tests that run in Node.js instead of a browser. */
export default defineConfig({
  test: {
    include: ['back-end/**/*.spec.ts', 'server-library/**/*.spec.ts', 'src/calc/**/*.spec.ts'],
    environment: 'node',
    isolate: true,
    setupFiles: ['src/core/console.testing.ts'],
  },
});
