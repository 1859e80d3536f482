/*
 * Checks what code outside components reads about the current restaurant: defaults, tax, time
 * zone, storage keys, links and the map's centre. The cases put module-level state in place
 * through the `fijar…` setters and then call the readers, with nothing rendered in between. That
 * state outlives a test, so it goes back to null after each one; the map test counts on this,
 * since it begins by reading with no restaurant set.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { centroMapaInicial } from '@/core/empresa/centroMapaInicial.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import {
  fijarEmpresaActual,
  localeEmpresa,
  nombreClubLealtad,
  tasaImpuesto,
  zonaHorariaEmpresa,
} from '@/core/empresa/empresaActual.ts'
import { enlaceWhatsApp } from '@/core/empresa/enlaceWhatsApp.ts'
import { origenSitioPublico } from '@/core/empresa/origenSitioPublico.ts'
import { urlConEmpresa } from '@/core/empresa/parametrosEmpresa.ts'
import {
  fijarPuntoReferencia,
  fijarZonaHorariaSucursal,
  zonaHorariaActiva,
} from '@/core/empresa/sucursalActual.ts'

/**
 * Zone and tax rate differ from the defaults, so a reader that wrongly fell back would show. The
 * spaces around the club's name are there to be trimmed.
 */
const taqueria: Empresa = {
  id: 'e1',
  slug: 'taqueria',
  name: 'La Taquería',
  status: 'active',
  timezone: 'America/Tijuana',
  currency: 'MXN',
  locale: 'es-MX',
  country: 'MX',
  tax_rate: 0.08,
  branding: { loyalty_name: ' Club Pastor ' },
  contact: { whatsapp: '+52 55 1234 5678' },
  ofrece: null,
  public_integrations: null,
}

afterEach(() => {
  fijarEmpresaActual(null)
  fijarZonaHorariaSucursal(null)
  fijarPuntoReferencia(null)
})

test('without a restaurant everything has its Mexican default', () => {
  expect(tasaImpuesto()).toBe(0.16)
  expect(nombreClubLealtad()).toBe('Club de lealtad')
  expect(zonaHorariaActiva()).toBe('America/Mexico_City')
  expect(claveAlmacenamiento('cupon')).toBe('tavrix-cupon')
  expect(claveAlmacenamiento('cupon', true)).toBe('tavrix-sin-empresa-cupon')
  expect(urlConEmpresa('/f')).toBe('/f')
  expect(enlaceWhatsApp()).toBeNull()
})

test('a letter asked for in the phone app leads to the site, not to what the restaurant calls its website', () => {
  fijarEmpresaActual({ ...taqueria, contact: { website: 'https://redes.test/taqueria' } })
  expect(origenSitioPublico()).toBe('https://taqueria.tavrix.mx')
})

test('the restaurant names itself in keys, requests and links', () => {
  fijarEmpresaActual(taqueria)
  expect(nombreClubLealtad()).toBe('Club Pastor')
  expect(claveAlmacenamiento('cupon', true)).toBe('tavrix-e1-cupon')
  // The address already has a query, so the company is joined with `&` and not with `?`.
  expect(urlConEmpresa('/f?a=1')).toBe('/f?a=1&company=e1')
  expect(enlaceWhatsApp('¡Hola!')).toBe('https://wa.me/525512345678?text=%C2%A1Hola!')
})

// Zero is a rate of its own and must survive, so the reader cannot test for truthiness. The other
// values fall back to the country's rate, 0.16 for MX.
test.each([
  [0, 0],
  [null, 0.16],
  [-1, 0.16],
  [Number.NaN, 0.16],
])('a tax rate of %s counts as %s', (tasa, vigente) => {
  fijarEmpresaActual({ ...taqueria, tax_rate: tasa })
  expect(tasaImpuesto()).toBe(vigente)
})

describe('time zone', () => {
  test("the branch's zone goes before the restaurant's", () => {
    fijarEmpresaActual(taqueria)
    fijarZonaHorariaSucursal('America/Cancun')
    expect(zonaHorariaActiva()).toBe('America/Cancun')
    expect(zonaHorariaEmpresa()).toBe('America/Tijuana')
  })

  test('a zone or locale that the device does not know is passed over', () => {
    // `Intl` throws on the underscore in `es_MX`, so the locale falls back to the default.
    fijarEmpresaActual({ ...taqueria, locale: 'es_MX' })
    fijarZonaHorariaSucursal('America/Nueva_Ciudad')
    expect(zonaHorariaActiva()).toBe('America/Tijuana')
    expect(localeEmpresa()).toBe('es-MX')
  })
})

test('a map opens on the restaurant, its country or the world', () => {
  expect(centroMapaInicial()).toEqual({ lat: 23.6345, lng: -102.5528, zoom: 5 })
  // Only MX has a centre of its own; another country opens on the world until a reference point is
  // set, which then wins over the country.
  fijarEmpresaActual({ ...taqueria, country: 'CO' })
  expect(centroMapaInicial()).toEqual({ lat: 0, lng: 0, zoom: 2 })
  fijarPuntoReferencia({ lat: 4.6, lng: -74.1 })
  expect(centroMapaInicial()).toEqual({ lat: 4.6, lng: -74.1, zoom: 13 })
})
