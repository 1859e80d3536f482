/*
 * Checks which files the stylesheet for a query names, and under which family name, against the
 * installed font packages.
 */
import { expect, test } from 'vitest'
import { archivoDeFuente, hojaDeFuentes } from './hojaDeFuentes.ts'

test('the cuts that were asked for, and nothing that no package has', async () => {
  const leer = (consulta: string) => hojaDeFuentes(new URLSearchParams(consulta))
  const cortes = async (consulta: string) =>
    [...(await leer(consulta)).matchAll(/files\/(.+?)\.woff2/g)].map(([, archivo]) => archivo)
  // There is no stylesheet for weight 650, so that cut gives no rules.
  expect(await cortes('family=Poppins:wght@400;650;700')).toEqual(
    ['400', '700'].flatMap((peso) => [`poppins-latin-ext-${peso}-normal`, `poppins-latin-${peso}-normal`]),
  )
  // Rules that are equal for both weights are kept once, which leaves latin-ext and latin.
  expect(await cortes('family=Cormorant+Garamond:wght@400;500')).toHaveLength(2)
  for (const ajena of ['Otra', '../pg', 'Bebas+Neue:ital@1']) expect(await leer(`family=${ajena}`)).toBe('')
  expect(archivoDeFuente('/fuentes/@fontsource/../../secreto.woff2')).toBeNull()
})

test('a visitor who writes a font’s name his own way changes it for nobody else', async () => {
  // Both spellings lead to the same cached rules; the name is written in after those are fetched.
  for (const family of ['Bebas-NEUE', 'Bebas Neue']) {
    expect(await hojaDeFuentes(new URLSearchParams({ family }))).toContain(`font-family: "${family}"`)
  }
})
