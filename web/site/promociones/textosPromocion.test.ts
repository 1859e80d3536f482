/*
 * Pins down the Spanish wording for a promotion's offer, hours and channels.
 */
import { expect, test } from 'vitest'
import { dondeAplica, horasDePromocion, ofertaDePromocion } from '@/site/promociones/textosPromocion.ts'

test('a promotion tells what it offers, when and where', () => {
  expect(['2x1 en rollos', '3 X $99', 'Martes de descuento'].map(ofertaDePromocion)).toEqual([
    '2×1',
    '3×$99',
    null,
  ])
  expect(horasDePromocion('13:00:00', '22:30:00')).toBe('1:00 pm – 10:30 pm')
  // Midnight and noon are the edges of a 12-hour clock: hour 0 has to read as 12 am and hour 12 as
  // 12 pm.
  expect(horasDePromocion('00:15:00', '12:00:00')).toBe('12:15 am – 12:00 pm')
  // Five o'clock takes the plural "las", one o'clock the singular "la".
  expect([horasDePromocion('17:00:00', null), horasDePromocion(null, '13:00:00')]).toEqual([
    'Desde las 5:00 pm',
    'Hasta la 1:00 pm',
  ])
  expect(horasDePromocion(null, null)).toBeNull()
  const donde = [
    ['dine_in'],
    ['pickup'],
    ['dine_in', 'pickup'],
    ['pickup', 'delivery'],
    ['delivery'],
  ] as const
  // Pickup alone and pickup with delivery have wordings of their own; the others are put together
  // from the words for each channel.
  expect(donde.map(dondeAplica)).toEqual([
    'Solo en sucursal',
    'Solo recoger en sucursal',
    'En sucursal y para recoger',
    'Recoger o a domicilio',
    'A domicilio',
  ])
})
