// @vitest-environment happy-dom
import { cleanup, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { abrirPagina } from '@/core/pruebas/abrirPagina.tsx'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { capturarCuponDeUrl, guardarCupon, leerCupon } from '@/core/sitio/cupon.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'

function Editor() {
  const { content, isError, isLoading, refetch } = useContenidoEmpresa()
  const [releido, setReleido] = useState('')
  return (
    <button type="button" onClick={() => void refetch().then(({ status }) => setReleido(` ${status}`))}>
      {isLoading ? 'leyendo' : `${isError ? 'fallo' : 'leído'} ${Object.keys(content).length}${releido}`}
    </button>
  )
}

beforeEach(() => localStorage.clear())
afterEach(() => {
  cleanup()
  fijarEmpresaActual(null)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('texts that could not be read show as none, and say so to whoever would save them', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  fingirBackend({
    resolve_company: () => ({ id: 'e1', slug: 'demo', name: 'Demo' }),
    company_content: () => Response.json({ message: 'caída' }, { status: 500 }),
  })
  abrirPagina('/', <Editor />)
  await waitFor(() => expect(screen.getByText('fallo 0')).toBeTruthy())
})

test('texts that were read once stay when they cannot be read again', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  let respuesta: () => unknown = () => [{ content: { faq: [] } }]
  fingirBackend({
    resolve_company: () => ({ id: 'e1', slug: 'demo', name: 'Demo' }),
    company_content: () => respuesta(),
  })
  abrirPagina('/', <Editor />)
  const editor = await screen.findByText('leído 1')
  respuesta = () => Response.json({ message: 'caída' }, { status: 500 })
  editor.click()
  await screen.findByText('leído 1 error', undefined, { timeout: 5_000 })
})

test('a discount code is kept clean until another one, or none, takes its place', () => {
  guardarCupon('  taco-10 ñ ')
  expect(leerCupon()).toBe('TACO10')
  capturarCuponDeUrl('?cupon=')
  expect(leerCupon()).toBe('TACO10')
  capturarCuponDeUrl(`?cupon=${'a'.repeat(40)}`)
  expect(leerCupon()).toBe('A'.repeat(30))
  guardarCupon('¡!')
  expect(leerCupon()).toBe('')
})
