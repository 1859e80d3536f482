// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'

/**
 * Returns the content of every match, so a tag written twice gives two entries and fails the
 * comparison.
 */
const meta = (clave: string) =>
  [...document.head.querySelectorAll(`meta[name="${clave}"]`)].map((etiqueta) =>
    etiqueta.getAttribute('content'),
  )

// The second page must put `robots` back, as the first one leaves its tags behind on unmounting.
// The address has a query and a hash to show that the canonical link drops both.
test('a page hidden from search engines hides no other one after it', () => {
  window.history.replaceState(null, '', '/funciones?de=anuncio#caja')
  renderHook(() => useMetaPagina({ indexable: false })).unmount()
  expect(meta('robots')).toEqual(['noindex, nofollow'])
  expect(document.title).toBe('Sistema y punto de venta para restaurantes en México | Tavrix')
  renderHook(() => useMetaPagina({ titulo: 'Funciones', descripcion: 'Todo' }))
  expect(meta('robots')).toEqual(['index, follow, max-image-preview:large'])
  expect(meta('description')).toEqual(['Todo'])
  expect(document.head.querySelector('link[rel=canonical]')?.getAttribute('href')).toBe(
    `${window.location.origin}/funciones`,
  )
})
