// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { type BorradorIA, normalizarBorrador } from '@/builder/ia/borrador/BorradorIA.ts'
import { PasoArchivos } from '@/builder/ia/subir/PasoArchivos.tsx'
import { avisar } from '@/ui/avisos.tsx'

/**
 * The path equals the name, so a test can tell by name which file was deleted from storage.
 */
const archivoDe = (tipo: string, nombre: string) => ({ ruta: nombre, tipo, mime: 'image/png', nombre })
/**
 * The content matters as well as the declared type: `falsa.jpg` further down declares a photo,
 * holds the start of a PDF and is refused.
 */
const file = (nombre: string, type = 'image/png') => new File(['GIF8'], nombre, { type })

type Archivos = readonly { readonly nombre: string }[]
/** The list as it is stored; other pages may add to it. */
let guardada: Archivos = []
/**
 * Stands in for storage. `cambiarArchivos` applies the change to the list as it is at that moment,
 * so uploads that end together add to each other instead of overwriting.
 */
const api = {
  subirArchivo: vi.fn(async (_: string, __: string, archivo: File) => `ruta/${archivo.name}`),
  cambiarArchivos: vi.fn(async (_: string, cambio: (antes: Archivos) => Archivos) => {
    guardada = cambio(guardada)
    return guardada
  }),
  borrarArchivo: vi.fn(async () => {}),
}

// Clears the recorded calls, as the mocks are shared by the tests, and keeps the notices from
// being shown while their calls can still be checked.
beforeEach(() => {
  vi.clearAllMocks()
  for (const tipo of ['error', 'alerta'] as const) vi.spyOn(avisar, tipo).mockImplementation(() => {})
})
afterEach(cleanup)

const alSeguir = vi.fn()

/**
 * Plays the parent of the step: it holds the draft in state and puts each new list back into it,
 * without which the tiles and counts would not change.
 */
function Paso({ archivos, resultado }: { readonly archivos: Archivos; readonly resultado?: object }) {
  const [borrador, setBorrador] = useState(() => {
    // Runs once per mount, so each test starts with storage and screen holding the same list.
    guardada = archivos
    return normalizarBorrador({ id: 'b', company_id: 'e', archivos, resultado }) as BorradorIA
  })
  return (
    <PasoArchivos
      api={api as unknown as ApiSitioIA}
      companyId="e"
      borrador={borrador}
      urls={{}}
      registrarUrl={() => {}}
      onArchivos={(nuevos) => setBorrador((antes) => ({ ...antes, archivos: nuevos }))}
      onSiguiente={alSeguir}
    />
  )
}
const elegir = (zona: string, files: readonly File[]) =>
  fireEvent.change(screen.getByLabelText(`Agregar a ${zona}`), { target: { files } })
const guardados = () => guardada.map(({ nombre }) => nombre)

test('files that are stored at the same time are all in the list, and no more than fit', async () => {
  render(<Paso archivos={Array.from({ length: 18 }, (_, i) => archivoDe('foto', `${i}`))} />)
  // 18 stored photos leave two places under the limit of 20, so `c.png` is turned away before any
  // upload.
  elegir('Fotos del lugar y platillos', [file('a.png'), file('b.png'), file('c.png')])
  expect(avisar.alerta).toHaveBeenCalledWith('Solo se agregaron 2; el máximo es 20.')
  await screen.findByText(/^20 archivos listos\./)
  expect(guardados().slice(18)).toEqual(['a.png', 'b.png'])
  // A full zone takes its add button away.
  expect(screen.queryByLabelText('Agregar a Fotos del lugar y platillos')).toBeNull()
})

test('another logo takes the place of the first, and a wrong file stops no other', async () => {
  render(<Paso archivos={[archivoDe('logo', 'viejo.png')]} />)
  elegir('Logo', [file('nuevo.png')])
  await waitFor(() => expect(guardados()).toEqual(['nuevo.png']))
  // This draft has no result yet, so nothing else can need the old logo and its file is deleted.
  expect(api.borrarArchivo).toHaveBeenCalledWith('viejo.png')
  const documento = new File(['%PDF-1.4'], 'falsa.jpg', { type: 'image/jpeg' })
  // One file fails by its declared type and one by its content, while the PDF goes through. With
  // the logo from before that makes two.
  elegir('Menú', [file('menu.gif', 'image/gif'), documento, file('menu.pdf', 'application/pdf')])
  expect(avisar.error).toHaveBeenCalledWith('menu.gif: Usa fotos (JPG, PNG, WEBP, HEIC) o PDF.')
  await waitFor(() =>
    expect(avisar.error).toHaveBeenCalledWith(expect.stringContaining('“falsa.jpg” no es una foto')),
  )
  await screen.findByText('2 archivos listos.')
})

test('a photo that is taken out of the next run stays for the proposal that is still offered', async () => {
  // A result, even an empty one, changes what removal does: the photo leaves the list, but its
  // file stays in storage, since the proposal may show it.
  render(<Paso archivos={[archivoDe('foto', 'portada.png')]} resultado={{}} />)
  fireEvent.click(screen.getByRole('button', { name: 'Quitar portada.png' }))
  await waitFor(() => expect(guardados()).toEqual([]))
  await screen.findByText('Aún no subes nada.')
  expect(api.borrarArchivo).not.toHaveBeenCalled()
})

test('an upload that fails holds nothing up, and no list goes on without being stored', async () => {
  render(<Paso archivos={[]} />)
  api.subirArchivo.mockRejectedValueOnce(new Error('El archivo no cabe'))
  elegir('Menú', [file('a.png')])
  await screen.findByText('El archivo no cabe')
  // Another page has added a file meanwhile.
  guardada = [archivoDe('foto', 'otra.png')]
  // The two failures are used up by the save after the upload of `b.png` and by the first click on
  // Continuar. The second click is the first save to succeed.
  api.cambiarArchivos.mockRejectedValueOnce(new Error()).mockRejectedValueOnce(new Error())
  elegir('Menú', [file('b.png')])
  // The file is shown as ready although the list was not stored, which is why going on has to save
  // again.
  await screen.findByText('1 archivo listo.')
  expect(avisar.error).toHaveBeenCalledWith('No se pudo guardar la lista de archivos. Revisa tu conexión.')
  const continuar = screen.getByRole('button', { name: 'Continuar' })
  fireEvent.click(continuar)
  await waitFor(() => expect(avisar.error).toHaveBeenCalledTimes(2))
  expect(alSeguir).not.toHaveBeenCalled()
  fireEvent.click(continuar)
  await waitFor(() => expect(alSeguir).toHaveBeenCalled())
  // The late save adds `b.png` to the stored list and does not replace it, so the file from the
  // other page survives.
  expect(guardados()).toEqual(['otra.png', 'b.png'])
  // A plain string matches the whole name, so this is the button of the failed tile and not
  // `Quitar b.png`.
  fireEvent.click(screen.getByRole('button', { name: 'Quitar' }))
  expect(screen.queryByText('El archivo no cabe')).toBeNull()
})
