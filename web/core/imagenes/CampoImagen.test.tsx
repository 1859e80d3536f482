// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { CampoImagen } from '@/core/imagenes/CampoImagen.tsx'
import { useSubirImagen } from '@/core/imagenes/useSubirImagen.ts'
import { avisar } from '@/ui/avisos.tsx'

vi.mock('@/ui/avisos.tsx', () => ({ avisar: { exito: vi.fn(), error: vi.fn() } }))
// Takes each form off the page, or the next test's queries would find two logos.
afterEach(cleanup)

/** A form with a name and a logo that is stored as soon as it is chosen. */
function Formulario({ subir }: { readonly subir: (archivo: File) => Promise<string> }) {
  const [forma, setForma] = useState({ nombre: '', logo: '' })
  // `alSubir` spreads the `forma` of the render that made it. A name typed during the upload
  // survives only if the hook calls the callback of the latest render, not the one from when the
  // picture was chosen.
  const { subiendo, elegir } = useSubirImagen({ subir, alSubir: (logo) => setForma({ ...forma, logo }) })
  return (
    <>
      <input
        aria-label="Nombre"
        value={forma.nombre}
        onChange={({ target }) => setForma({ ...forma, nombre: target.value })}
      />
      <CampoImagen
        etiqueta="Logo"
        valor={forma.logo}
        onElegir={(archivo) => void elegir(archivo)}
        onQuitar={() => setForma({ ...forma, logo: '' })}
        ocupado={subiendo && 'Subiendo…'}
      />
    </>
  )
}

const elegirLogo = () =>
  fireEvent.change(screen.getByLabelText('Logo'), { target: { files: [new File(['a'], 'logo.png')] } })

test('a picture that arrives late leaves what was typed meanwhile', async () => {
  // Does nothing until `subir` runs and puts the promise's own resolver here, so that the test
  // decides when the upload ends.
  let llegar = (_logo: string) => {}
  render(
    <Formulario
      subir={() =>
        new Promise((listo) => {
          llegar = listo
        })
      }
    />,
  )
  elegirLogo()
  // The status is drawn only while `ocupado` holds a text, so finding it proves that the upload is
  // still pending when the name is typed.
  expect(screen.getByRole('status').textContent).toBe('Subiendo…')
  fireEvent.change(screen.getByLabelText('Nombre'), { target: { value: 'Comal' } })
  // The async `act` waits for the promise's followers and the renders they cause; without it the
  // checks below could read the old form.
  await act(async () => llegar('/logo.png'))
  expect(screen.getByLabelText<HTMLInputElement>('Nombre').value).toBe('Comal')
  expect(screen.getByAltText('Logo').getAttribute('src')).toBe('/logo.png')
  // The button's name comes from the label in lower case: "Logo" gives "Quitar logo".
  fireEvent.click(screen.getByRole('button', { name: 'Quitar logo' }))
  expect(screen.queryByAltText('Logo')).toBeNull()
})

test('what could not be stored is told, and the next picture can be chosen', async () => {
  render(<Formulario subir={() => Promise.reject(new Error('La imagen pesa más de 2 MB.'))} />)
  // The rejection arrives after the change event, so this too has to be awaited.
  await act(async () => elegirLogo())
  expect(avisar.error).toHaveBeenCalledWith('La imagen pesa más de 2 MB.')
  // "Subir" instead of "Cambiar" shows that no picture was kept, and an enabled button that the
  // upload no longer counts as running.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Subir' }).disabled).toBe(false)
})
