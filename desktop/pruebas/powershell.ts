// Stands in for PowerShell where there is no Windows. It understands the three commands that the register gives and
// reads texts by PowerShell's rules, so that a name that breaks out of its quotes is noticed.
// Arguments: a folder for what it prints, whether the administrator agrees, then PowerShell's own.

import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const [salida = '', administrador, ...argumentos] = process.argv.slice(2)

const valorDe = (nombre: string): string => {
  const lugar = argumentos.indexOf(nombre)
  const valor = lugar < 0 ? undefined : argumentos[lugar + 1]
  if (valor === undefined) throw new Error(`${nombre} is missing in ${argumentos.join(' ')}`)
  return valor
}

if (argumentos.includes('-File')) imprimir(valorDe('-File'), valorDe('-Impresora'), valorDe('-Archivo'))
else {
  const guion = descifrar(valorDe('-EncodedCommand'))
  if (guion.includes('Get-AuthenticodeSignature')) comprobar(guion)
  else ascender(guion)
}

/** Here a program is signed by whoever its text names. */
function comprobar(guion: string): void {
  const [, archivo = '', , ...editores] = textos(guion)
  const firmante = /^firmado por (.+)$/.exec(readFileSync(archivo, 'utf8'))?.[1]
  if (!firmante || !editores.includes(firmante)) process.exit(1)
}

function imprimir(guion: string, impresora: string, archivo: string): void {
  if (readFileSync(guion).subarray(0, 3).toString('hex') !== 'efbbbf')
    throw new Error('The accents would be lost')
  if (impresora === 'Apagada') {
    process.stderr.write(
      `\r\nAt ${guion}:1 char:1\r\n+ x\r\nNo se encontró la impresora 'Apagada' (error 1801)\r\n`,
    )
    process.exit(1)
  }
  if (impresora === 'Prohibida') {
    process.stderr.write(`File ${guion} cannot be loaded.\r\n`)
    process.exit(1)
  }
  if (impresora === 'Muda') process.exit(3)
  copyFileSync(archivo, join(salida, `${impresora}.bin`))
}

function ascender(guion: string): void {
  const codigo = /exit (\d+)/.exec(guion)?.[1]
  if (administrador !== 'acepta') process.exit(Number(codigo))
  const copia = descifrar(textos(guion).sort((uno, otro) => otro.length - uno.length)[0] ?? '')
  const [, destino = '', sufijo = ''] = textos(copia)
  const certificado = textos(copia).find((texto) => texto.startsWith('-----BEGIN')) ?? ''
  if (existsSync(destino)) copyFileSync(destino, `${destino}${sufijo}20260131235959`)
  writeFileSync(destino, certificado)
}

function descifrar(codificado: string): string {
  return Buffer.from(codificado, 'base64').toString('utf16le')
}

/** Every kind of single quote begins and ends a text, and two of them stand for one. */
function textos(guion: string): string[] {
  return Array.from(guion.matchAll(/['‘’‚‛]((?:[^'‘’‚‛]|['‘’‚‛]{2})*)['‘’‚‛]/g), ([, texto = '']) =>
    texto.replace(/(['‘’‚‛])['‘’‚‛]/g, '$1'),
  )
}
