// @vitest-environment happy-dom
import { focusManager, QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { useComandera } from '@/printing/comandera/useComandera.ts'

test('a till behind another window learns of a new printer all the same', async () => {
  // The clock is faked but keeps running with real time, or `waitFor` and the query could stall.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  // TanStack Query pauses its interval refetches without focus unless told otherwise, which is the
  // case under test.
  focusManager.setFocused(false)
  let comandera_host = '10.0.0.1'
  fingirBackend({
    // Reads the variable at each request, so the later change reaches the next read.
    business_settings: () => [{ usa_comandera: true, comandera_tipo: 'red', comandera_host }],
    work_areas: () => [],
  })
  const { result } = renderHook(() => useComandera('centro').general, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })
  await waitFor(() => expect(result.current).toMatchObject({ host: '10.0.0.1' }))
  comandera_host = '10.0.0.2'
  // Five minutes have to be enough for at least one new read.
  await vi.advanceTimersByTimeAsync(300_000)
  await waitFor(() => expect(result.current).toMatchObject({ host: '10.0.0.2' }))
})
