// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import {
  cambiosDeMarca,
  enOtroPais,
  type PerfilMarca,
  perfilMarcaDesdeEmpresa,
  type VarianteMarca,
} from '@/admin/marca/PerfilMarca.ts'
import { validarMarca } from '@/admin/marca/validarMarca.ts'
import { useEdicion } from '@/core/colecciones/useEdicion.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarFormatoDeImportes } from '@/ui/importe.ts'

/**
 * `ticket` in the branding is no field of the form, and most contact fields are missing; the
 * profile drops the first and reads the others as ''.
 */
const fonda: Empresa = {
  id: 'e1',
  slug: 'fonda',
  name: 'La Fonda',
  status: 'active',
  timezone: 'America/Mexico_City',
  currency: 'MXN',
  locale: 'es-MX',
  country: 'MX',
  tax_rate: 0.085,
  branding: { logo_url: '/storage/v1/object/public/company-assets/e1/branding/logo-1.png', ticket: { v: 1 } },
  contact: { whatsapp: '+52 (55) 5000-0000' },
  ofrece: null,
  public_integrations: null,
}
const perfil = perfilMarcaDesdeEmpresa(fonda)

/**
 * The changes that would be sent if just these fields were edited.
 */
const guardar = (cambios: Partial<PerfilMarca>, variante: VarianteMarca = 'completo') =>
  cambiosDeMarca({ ...perfil, ...cambios }, perfil, variante)

test('what is stored is valid, and nothing of it is sent again', () => {
  // 0.085 times 100, rounded to three decimals and written without the zeros at its end.
  expect(perfil.tax_pct).toBe('8.5')
  expect(perfilMarcaDesdeEmpresa({ ...fonda, tax_rate: null }).tax_pct).toBe('')
  expect(validarMarca(perfil, 'completo')).toBeNull()
  // The two groups are sent even when empty; the other keys are left out.
  expect(guardar({})).toEqual({ p_branding: {}, p_contact: {} })
})

test('in another country the clock, the money and the tax follow, unless somebody has set them', () => {
  const deAlla = { country: 'CL', timezone: 'America/Santiago', currency: 'CLP', locale: 'es-CL' }
  // The rate stays because 8.5 is not Mexico's usual one, so somebody must have set it.
  expect(enOtroPais(perfil, 'MX', 'CL')).toMatchObject({ ...deAlla, tax_pct: '8.5' })
  // The other way round: 16 is Mexico's usual rate and becomes Chile's 19, while USD was not
  // Mexico's currency and stays.
  expect(enOtroPais({ ...perfil, currency: 'USD', tax_pct: '16' }, 'MX', 'CL')).toMatchObject({
    ...deAlla,
    currency: 'USD',
    tax_pct: '19',
  })
  // Half of its code is no country yet.
  expect(enOtroPais(perfil, 'MX', 'C')).toEqual({ ...perfil, country: 'C' })
})

test('texts go without blanks around them, networks as links, and the short form sends no more than it shows', () => {
  const escrito = {
    name: ' Fonda ',
    instagram: '@lafonda',
    whatsapp: '',
    tagline: 'Desde 1980 ',
    tax_pct: '',
  }
  // An emptied field is sent as null, which clears it, whereas one that was not touched is missing
  // altogether.
  expect(guardar(escrito)).toEqual({
    p_name: 'Fonda',
    p_branding: { tagline: 'Desde 1980' },
    p_contact: { instagram: 'https://instagram.com/lafonda', whatsapp: null },
    p_tax_rate: null,
  })
  expect(guardar({ tax_pct: '16' })).toMatchObject({ p_tax_rate: 0.16 })
  // New York's, and half of Argentina's: a rate has decimals where money has none.
  expect(guardar({ tax_pct: '8.875' })).toMatchObject({ p_tax_rate: 0.08875 })
  // Numbers are now written with a decimal comma and money has no decimals. The rate must keep its
  // own: 0.105 becomes "10,5" and not "11".
  fijarFormatoDeImportes('es-AR', 'ARS', 0)
  const media = perfilMarcaDesdeEmpresa({ ...fonda, tax_rate: 0.105 })
  expect([media.tax_pct, validarMarca(media, 'completo')]).toEqual(['10,5', null])
  // The format is shared by the whole module, so it is put back before the tests that follow read
  // numbers.
  fijarFormatoDeImportes('es-MX', 'MXN', 2)
  // Tagline, Instagram and tax were changed too, but the short form does not show them and so
  // leaves them out.
  expect(guardar(escrito, 'reducido')).toEqual({
    p_name: 'Fonda',
    p_branding: {},
    p_contact: { whatsapp: null },
  })
})

// Null means that the profile is accepted. The cases for "reducido" repeat a wrong value that the
// full form refuses, in a field that the short one does not have.
test.each<[Partial<PerfilMarca>, string | null, VarianteMarca?]>([
  [{ name: ' a ' }, 'Escribe el nombre del restaurante'],
  [{ primary_color: '#ABC' }, null],
  [{ secondary_color: '#abcd' }, 'Los colores deben ser hexadecimales, por ejemplo #e11d48'],
  [{ logo_url: 'http://fonda.mx/logo.png' }, null],
  [{ logo_url: 'https://fonda.mx/mi logo.png' }, 'Las direcciones web deben empezar con https://'],
  [{ website: '/storage/v1/object/public/x' }, 'Las direcciones web deben empezar con https://'],
  [{ email: 'hola@fonda' }, 'El correo no es válido'],
  [{ whatsapp: '555000' }, 'Los teléfonos solo llevan números, espacios y +'],
  [{ timezone: 'America/Tenochtitlan' }, expect.stringContaining('zona horaria')],
  [{ tax_pct: '101' }, 'El impuesto va de 0 a 100 %'],
  [{ tax_pct: '101' }, null, 'reducido'],
  [{ currency: 'MX' }, 'La moneda es un código de 3 letras (MXN, USD, COP…)'],
  [{ locale: 'es_MX' }, 'El idioma es como es-MX'],
  [{ country: 'M' }, 'El país es un código de 2 letras (MX, CO…)'],
  [{ tiktok: 'https://example.com/x' }, expect.stringContaining('TikTok')],
  [{ tiktok: 'https://example.com/x' }, null, 'reducido'],
])('%j is told: %s', (cambios, motivo, variante = 'completo') => {
  // `toEqual` and not `toBe`, because some of the expected values are matchers such as
  // `expect.stringContaining`.
  expect(validarMarca({ ...perfil, ...cambios }, variante)).toEqual(motivo)
})

test('what was not edited follows the record, so that saving undoes nobody else’s change', () => {
  // Each `rerender` with another `registro` plays the part of the company being read again.
  const { result, rerender } = renderHook(({ registro }) => useEdicion(registro), {
    initialProps: { registro: { color: 'rojo', telefono: '' } },
  })
  // The whole record is handed over, yet only the colour differs from what was stored; the phone
  // therefore still counts as not edited and takes the new "555".
  act(() => result.current.editar({ color: 'azul', telefono: '' }))
  rerender({ registro: { color: 'verde', telefono: '555' } })
  expect(result.current.editado).toEqual({ color: 'azul', telefono: '555' })
})

test('edits outlive a record that is read again and a save that is on its way', () => {
  const { result, rerender } = renderHook(({ registro }) => useEdicion(registro), {
    initialProps: { registro: { a: '1' } },
  })
  const visto = () => [result.current.editado.a, result.current.hayCambios]
  rerender({ registro: { a: '2' } })
  // Without an edit the form simply shows the new record and has nothing to save.
  expect(visto()).toEqual(['2', false])

  act(() => result.current.editar({ a: '3' }))
  rerender({ registro: { a: '4' } })
  expect(visto()).toEqual(['3', true])

  // What the save sends is kept here, before the user types on.
  const enviado = result.current.editado
  act(() => result.current.editar({ a: '35' }))
  // "3" was sent and stored, but the field holds "35" by now, so that stays and still counts as a
  // change.
  act(() => result.current.alGuardar(enviado, { a: '3' }))
  expect(visto()).toEqual(['35', true])
  // Goes back to the "3" that the save returned, although the record passed in is still the older
  // "4".
  act(() => result.current.descartar())
  expect(visto()).toEqual(['3', false])
  // The record catches up with what was saved, and nothing moves.
  rerender({ registro: { a: '3' } })
  expect(visto()).toEqual(['3', false])
})
