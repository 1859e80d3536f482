// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { type BorradorIA, normalizarBorrador } from '@/builder/ia/borrador/BorradorIA.ts'
import { PasoArchivos } from '@/builder/ia/subir/PasoArchivos.tsx'
import { avisar } from '@/ui/avisos.tsx'

const archivoDe = (tipo: string, nombre: string) => ({ ruta: nombre, tipo, mime: 'image/png', nombre })
const file = (nombre: string, type = 'image/png') => new File(['x'], nombre, { type })

const api = {
  subirArchivo: vi.fn(async (_: string, __: string, archivo: File) => `ruta/${archivo.name}`),
  actualizarBorrador: vi.fn(async () => {}),
  borrarArchivo: vi.fn(async () => {}),
}

beforeEach(() => {
  vi.clearAllMocks()
  for (const tipo of ['error', 'alerta'] as const) vi.spyOn(avisar, tipo).mockImplementation(() => {})
})
afterEach(cleanup)

function Paso({ archivos }: { readonly archivos: readonly object[] }) {
  const [borrador, setBorrador] = useState(
    () => normalizarBorrador({ id: 'b', company_id: 'e', archivos }) as BorradorIA,
  )
  return (
    <PasoArchivos
      api={api as unknown as ApiSitioIA}
      companyId="e"
      borrador={borrador}
      urls={{}}
      registrarUrl={() => {}}
      onArchivos={(nuevos) => setBorrador((antes) => ({ ...antes, archivos: nuevos }))}
      onSiguiente={() => {}}
    />
  )
}
const elegir = (zona: string, files: readonly File[]) =>
  fireEvent.change(screen.getByLabelText(`Agregar a ${zona}`), { target: { files } })
const guardados = () =>
  (
    vi.mocked(api.actualizarBorrador).mock.lastCall as unknown as [string, { archivos: { nombre: string }[] }]
  )[1].archivos

test('files that are stored at the same time are all in the list, and no more than fit', async () => {
  render(<Paso archivos={Array.from({ length: 18 }, (_, i) => archivoDe('foto', `${i}`))} />)
  elegir('Fotos del lugar y platillos', [file('a.png'), file('b.png'), file('c.png')])
  expect(avisar.alerta).toHaveBeenCalledWith('Solo se agregaron 2; el máximo es 20.')
  await screen.findByText(/^20 archivos listos\./)
  expect(
    guardados()
      .slice(18)
      .map(({ nombre }) => nombre),
  ).toEqual(['a.png', 'b.png'])
  expect(screen.queryByLabelText('Agregar a Fotos del lugar y platillos')).toBeNull()
})

test('another logo takes the place of the first, and a wrong file stops no other', async () => {
  render(<Paso archivos={[archivoDe('logo', 'viejo.png')]} />)
  elegir('Logo', [file('nuevo.png')])
  await waitFor(() => expect(guardados().map(({ nombre }) => nombre)).toEqual(['nuevo.png']))
  expect(api.borrarArchivo).toHaveBeenCalledWith('viejo.png')
  elegir('Menú', [file('menu.gif', 'image/gif'), file('menu.pdf', 'application/pdf')])
  expect(avisar.error).toHaveBeenCalledWith('menu.gif: Usa fotos (JPG, PNG, WEBP, HEIC) o PDF.')
  await screen.findByText('2 archivos listos.')
})

test('an upload that fails holds nothing up, and a list that was not stored goes with the next save', async () => {
  render(<Paso archivos={[]} />)
  api.subirArchivo.mockRejectedValueOnce(new Error('El archivo no cabe'))
  elegir('Menú', [file('a.png')])
  await screen.findByText('El archivo no cabe')
  api.actualizarBorrador.mockRejectedValueOnce(new Error())
  elegir('Menú', [file('b.png')])
  await screen.findByText('1 archivo listo.')
  expect(avisar.error).toHaveBeenCalledWith('No se pudo guardar la lista de archivos. Revisa tu conexión.')
  elegir('Menú', [file('c.png')])
  await waitFor(() => expect(guardados().map(({ nombre }) => nombre)).toEqual(['b.png', 'c.png']))
  fireEvent.click(screen.getByRole('button', { name: 'Quitar' }))
  expect(screen.queryByText('El archivo no cabe')).toBeNull()
})
