import { defineConfig } from 'vitest/config';

/** Tests of what runs without a browser. */
export default defineConfig({
  test: {
    include: ['back-end/**/*.spec.ts', 'server-library/**/*.spec.ts', 'src/calc/**/*.spec.ts'],
    environment: 'node',
    isolate: true,
    setupFiles: ['src/core/console.testing.ts'],
  },
});
