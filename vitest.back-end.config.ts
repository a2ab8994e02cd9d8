/*
 * Makes Vitest run only the specs under back-end, in Node.js.
 */
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: { include: ['back-end/**/*.spec.ts'], environment: 'node' },
});
