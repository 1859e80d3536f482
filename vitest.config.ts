import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: {
    alias: [
      { find: '@', replacement: fileURLToPath(new URL('./web', import.meta.url)) },
      // How edge functions name their packages.
      { find: /^npm:((?:@[^/]+\/)?[^/@]+)@\d+$/, replacement: '$1' },
    ],
  },
  test: {
    // The backend client is made as soon as it is imported. No test reaches this address.
    env: { VITE_SUPABASE_URL: 'http://backend.localhost', VITE_SUPABASE_PUBLISHABLE_KEY: 'clave-de-pruebas' },
    setupFiles: 'web/core/pruebas/esperas.ts',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'backend',
          include: ['{server,tools,desktop,supabase}/**/*.test.ts'],
          // As `tools/iniciar.mjs` starts the server.
          execArgv: ['--disable-warning=ExperimentalWarning'],
        },
      },
      {
        extends: true,
        // Each file has a world of its own here, too, but not a process: starting those took more than the tests.
        test: { name: 'web', include: ['web/**/*.test.{ts,tsx}'], pool: 'vmForks' },
      },
    ],
  },
})
