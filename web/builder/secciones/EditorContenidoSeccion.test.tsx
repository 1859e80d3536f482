// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import { EditorContenidoSeccion } from '@/builder/secciones/EditorContenidoSeccion.tsx'
import type { DatosSeccion } from '@/site/documento/DocumentoSitio.ts'

afterEach(cleanup)

/**
 * The tests meet these paths again in the section's data as 'archivo:' plus ruta, for example
 * 'archivo:e1/Mole.png'.
 */
const fotos = ['Terraza.JPG', 'Mole.png'].map((nombre) => ({ nombre, ruta: `e1/${nombre}`, url: null }))
const alCambiar = vi.fn<(datos: DatosSeccion) => void>()
/**
 * The content reported last. The tests share alCambiar, so each reads this only after a change of
 * its own.
 */
const ultimo = () => alCambiar.mock.lastCall?.[0]

/** The form as the review of a draft shows it, with the draft's own photos. */
function Formulario({
  inicial,
  ...resto
}: { readonly inicial: SeccionSitio } & Pick<
  Parameters<typeof EditorContenidoSeccion>[0],
  'onRegenerar' | 'puedeRegenerar'
>) {
  // The editor keeps no content itself, so each change has to come back as the next section.
  // Without this, a second click would start from the first content again.
  const [seccion, setSeccion] = useState(inicial)
  return (
    <EditorContenidoSeccion
      seccion={seccion}
      fotos={fotos}
      onCambiar={(datos) => {
        alCambiar(datos)
        setSeccion({ ...seccion, datos })
      }}
      {...resto}
    />
  )
}
const tocar = (papel: string, name: string) => fireEvent.click(screen.getByRole(papel, { name }))

test('a draft’s photos are chosen by where they are stored, and the published one is kept', () => {
  render(<Formulario inicial={{ id: 'a', tipo: 'historia', datos: { imagen_url: '/vieja.jpg' } }} />)
  // The stored address is none of the draft's photos, yet it gets a choice of its own and starts
  // out chosen.
  expect(screen.getByRole('radio', { checked: true, name: 'Foto publicada' })).toBeDefined()
  tocar('radio', 'Mole.png')
  expect(ultimo()).toEqual({ imagen_url: 'archivo:e1/Mole.png' })
  tocar('radio', 'Sin foto')
  expect(ultimo()?.imagen_url).toBeUndefined()
})

test('a text is called too long only where it keeps the site from being published', () => {
  // Exactly at the limit of 4000, so nothing is said yet; one letter more brings the alert.
  render(<Formulario inicial={{ id: 'a', tipo: 'historia', datos: { texto: 'a'.repeat(4000) } }} />)
  expect(screen.queryByRole('alert')).toBeNull()
  // The value is set from code, so a length limit on the field itself does not cut it as it would
  // cut typing.
  fireEvent.change(screen.getByLabelText(/^Texto/), { target: { value: 'a'.repeat(4001) } })
  expect(screen.getByRole('alert').textContent).toBe('Tiene 4001 letras y caben 4000: acórtalo.')
})

test('a gallery holds nine photos, each named after its file at first', () => {
  // Eight published photos and Terraza make nine. Mole.png would be the tenth and is not added, so
  // the last report still ends with Terraza, whose alt has lost the '.JPG'.
  const publicadas = Array.from({ length: 8 }, (_, n) => ({ url: `/${n}.jpg`, alt: `${n}` }))
  render(<Formulario inicial={{ id: 'a', tipo: 'galeria', datos: { imagenes: publicadas } }} />)
  tocar('button', 'Terraza.JPG')
  tocar('button', 'Mole.png')
  expect(ultimo()?.imagenes).toEqual([...publicadas, { url: 'archivo:e1/Terraza.JPG', alt: 'Terraza' }])
  // A second click on a chosen photo takes it out again, which leaves the eight published ones.
  tocar('button', 'Terraza.JPG')
  expect(ultimo()?.imagenes).toEqual(publicadas)
})

test('a section that could not be written again keeps the wish for the next try', async () => {
  // Fails once and then succeeds, so one form goes through both outcomes.
  const onRegenerar = vi.fn().mockRejectedValueOnce(new Error('no')).mockResolvedValueOnce(undefined)
  render(
    <Formulario inicial={{ id: 'a', tipo: 'faq', datos: {} }} onRegenerar={onRegenerar} puedeRegenerar />,
  )
  tocar('button', 'Regenerar esta sección')
  const deseo = () => screen.queryByRole('textbox', { name: '¿Qué quieres distinto? (opcional)' })
  fireEvent.change(deseo() ?? document.body, { target: { value: ' más corto ' } })
  await act(async () => tocar('button', 'Regenerar'))
  expect(deseo()).toHaveProperty('value', ' más corto ')
  await act(async () => tocar('button', 'Regenerar'))
  // The field kept its spaces after the failure, but both calls got the wish trimmed. After the
  // success the question is gone, hence the null.
  expect([deseo(), onRegenerar.mock.calls]).toEqual([null, [['más corto'], ['más corto']]])
})
