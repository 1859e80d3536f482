/*
 * Checks what the parser makes of query parameters by writing the resulting trees as short lines
 * and comparing them with the expected text. One table of cases covers `select`, the next covers
 * filters and logic groups, and the last test follows prefixed parameters down to the relations
 * they name. In both tables an expected `null` means that parsing has to throw an error containing
 * `failed to parse`.
 */
import { expect, test } from 'vitest'
import type { Condicion, Elemento } from './arbol.ts'
import { leerConsulta } from './consulta.ts'

const leer = (texto: string) => leerConsulta(new URLSearchParams(texto)).lectura

/** A tree as a line, so that a table of cases stays readable. */
function escribir(elemento: Elemento): string {
  if (elemento.tipo === 'todo') return '*'
  const alias = elemento.alias === null ? '' : `${elemento.alias}=`
  if (elemento.tipo === 'campo') {
    const { nombre, pasos } = elemento.campo
    const ruta = pasos.map((paso) => `${paso.comoTexto ? '>>' : '>'}${JSON.stringify(paso.clave)}`).join('')
    return `${alias}${nombre}${ruta}${elemento.conversion === null ? '' : `::${elemento.conversion}`}`
  }
  const marcas = [elemento.pista, elemento.obligatoria && 'obligatoria', elemento.esparcida && 'esparcida']
  const suyos = elemento.lectura.elementos.map(escribir).join(' ')
  // Absent marks are filtered out and the array turns into text with commas, so `x:t!k!inner(…)`
  // begins with `x=t[k,obligatoria]` and a plain relation with `t[]`.
  return `${alias}${elemento.nombre}[${marcas.filter(Boolean)}](${suyos})`
}

test.each([
  ['*', '*'],
  ['a,b:c', 'a b=c'],
  ['"a,b":"c ""', null],
  ['"con, coma":"x.y"', 'con, coma=x.y'],
  ['a::text,b:c::int4', 'a::text b=c::int4'],
  ['d->a->>b-c,e->0->-1', 'd>"a">>"b-c" e>0>-1'],
  ['n:d->>"a.b"::int', 'n=d>>"a.b"::int'],
  ['t(*)', 't[](*)'],
  ['x:t!k!inner(a,u!left(b))', 'x=t[k,obligatoria](a u[](b))'],
  ['...t!inner(a),u()', 't[obligatoria,esparcida](a) u[]()'],
  ['a b-c', 'a b-c'],
  ['a,', null],
  ['t(a', null],
  ['a)', null],
])('select=%s', (texto, esperado) => {
  // Kept as a function because `toThrow` has to make the call itself.
  const seleccion = () =>
    leer(`select=${encodeURIComponent(texto)}`)
      .elementos.map(escribir)
      .join(' ')
  if (esperado === null) expect(seleccion).toThrow('failed to parse')
  else expect(seleccion()).toBe(esperado)
})

function escribirCondicion(condicion: Condicion): string {
  const no = condicion.negada ? '!' : ''
  if (condicion.tipo === 'grupo') {
    return `${no}${condicion.union}(${condicion.condiciones.map(escribirCondicion).join(' ')})`
  }
  const { tipo, ...resto } = condicion.operacion
  // The parts come in the order in which the parser creates the properties, so reordering them
  // there changes these lines. `join` writes null as nothing: `eq.1.5` has no quantifier and gives
  // `=||1.5`.
  return `${no}${condicion.campo.nombre}:${tipo}:${Object.values(resto).join('|')}`
}

test.each([
  ['a=eq.1.5', 'a:binaria:=||1.5'],
  ['a=eq.', 'a:binaria:=||'],
  ['a=not.in.(1,"b,\\"c\\"",d e,"x"y)', '!a:en:1,b,"c",d e,"x"y'],
  ['a=like(any).{%x%,y}', 'a:binaria:like|any|{%x%,y}'],
  ['a=wfts(spanish).pan de', 'a:texto:websearch_to_tsquery|spanish|pan de'],
  ['a=is.NOT_NULL', 'a:es:not_null'],
  ['or=(a.eq.1,not.and(b.gt.2,c.not.is.null))', 'or(a:binaria:=||1 !and(b:binaria:>||2 !c:es:null))'],
  ['not.or=(a.eq."x)",a.cs.{1,2},a.eq.)', '!or(a:binaria:=||x) a:binaria:@>||{1,2} a:binaria:=||)'],
  ['or=(d->>k.eq.1)', 'or(d:binaria:=||1)'],
  ['a=1', null],
  ['a=neq(any).{1}', null],
  ['a=is.quizá', null],
  ['or=(a.eq.1)b', null],
  ['or=()', null],
])('%s', (texto, esperado) => {
  // Splits at the first `=` only, since the group captures all that follows it.
  const [clave = '', valor = ''] = texto.split(/=(.*)/s)
  // Given as a pair instead of a query string, so that `%` or `+` in a case is not decoded.
  const condiciones = () =>
    leerConsulta(new URLSearchParams([[clave, valor]]))
      .lectura.condiciones.map(escribirCondicion)
      .join(' ')
  if (esperado === null) expect(condiciones).toThrow('failed to parse')
  else expect(condiciones()).toBe(esperado)
})

test('conditions, order and limits reach the relation that they name', () => {
  const { elementos, limite } = leer(
    'select=x:t(u(*)),t(*)&x.a=eq.1&x.u.limit=2&t.order=b.desc.nullslast,c&x.not.or=(a.eq.1)&limit=9',
  )
  const [x, t] = elementos.map((elemento) => elemento.tipo === 'relacion' && elemento.lectura)
  expect(limite).toBe(9)
  // The limit has to arrive two levels down, at `u`, and the group has to land on `x` itself.
  expect(x).toMatchObject({
    condiciones: [{ tipo: 'prueba' }, { tipo: 'grupo', negada: true }],
    elementos: [{ nombre: 'u', lectura: { limite: 2 } }],
  })
  expect(t).toMatchObject({
    orden: [
      { campo: { nombre: 'b' }, descendente: true, nulos: 'last' },
      { campo: { nombre: 'c' }, descendente: false, nulos: null },
    ],
  })
})
