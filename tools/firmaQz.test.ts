import { createPrivateKey, X509Certificate } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { firmaQz } from './firmaQz.ts'

test('an installation signs with one pair of keys of its own, or with the one that it was given', () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-firma-'))
  onTestFinished(() => rmSync(carpeta, { recursive: true }))
  const { LLAVE_QZ = '', VITE_CERTIFICADO_QZ = '' } = firmaQz(carpeta, {})
  expect(new X509Certificate(VITE_CERTIFICADO_QZ).checkPrivateKey(createPrivateKey(LLAVE_QZ))).toBe(true)
  expect(firmaQz(carpeta, {})).toEqual({ LLAVE_QZ, VITE_CERTIFICADO_QZ })
  expect(firmaQz(carpeta, { LLAVE_QZ: 'propia' })).toEqual({})
})
