/*
 * Checks by tables which files are accepted for upload and under what name they are stored. Each
 * row holds the input and the exact result, down to the wording of the message.
 */
import { expect, test } from 'vitest'
import { nombreArchivoSeguro } from '@/builder/archivos/nombreArchivoSeguro.ts'
import { validarArchivo } from '@/builder/archivos/validarArchivo.ts'

const MB = 1024 * 1024
/**
 * Only these three properties are read, so a size of 20 MB needs no real content.
 */
const archivo = (name: string, type: string, size = 1) => ({ name, type, size }) as File

// Exactly 20 MB passes and one byte more does not. A HEIC photo without a type is known by its
// name.
test.each([
  [archivo('Menú.PDF', 'application/pdf'), true, null],
  [archivo('Menú.PDF', 'application/pdf'), false, 'Usa fotos JPG, PNG, WEBP o HEIC.'],
  [archivo('a.gif', 'image/gif'), true, 'Usa fotos (JPG, PNG, WEBP, HEIC) o PDF.'],
  [archivo('foto.HEIC', ''), false, null],
  [archivo('a.jpg', 'image/JPG', 20 * MB), false, null],
  [archivo('a.jpg', 'image/jpeg', 20 * MB + 1), false, 'Pesa más de 20 MB.'],
  [archivo('a.png', 'image/png', 0), false, 'El archivo está vacío.'],
])('%o, PDF allowed: %s', (uno, conPdf, problema) => {
  expect(validarArchivo(uno, conPdf)).toBe(problema)
})

// Only the last extension is split off: '../../x.tar.gz' leaves '../../x.tar', which becomes
// 'x-tar'.
test.each([
  ['Menú Día.PDF', 'menu-dia.pdf'],
  ['!!!.png', 'archivo.png'],
  ['README', 'readme.bin'],
  ['../../x.tar.gz', 'x-tar.gz'],
  [`${'a'.repeat(60)}.jpg`, `${'a'.repeat(50)}.jpg`],
  ['', 'archivo.bin'],
])('%j is stored as %s', (nombre, seguro) => {
  expect(nombreArchivoSeguro(nombre)).toBe(seguro)
})
