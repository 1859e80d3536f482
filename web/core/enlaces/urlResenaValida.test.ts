import { expect, test } from 'vitest'
import { urlResenaValida } from '@/core/enlaces/urlResenaValida.ts'

test('only whole https links reach the guests', () => {
  expect(urlResenaValida(' https://example.com/r ')).toBe('https://example.com/r')
  expect(urlResenaValida('http://example.com')).toBeNull()
  expect(urlResenaValida('https://example.com/a b')).toBeNull()
  expect(urlResenaValida(null)).toBeNull()
})
