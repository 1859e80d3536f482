/*
 * Reads one small stylesheet full of awkward places and compares, character for character, what is
 * left of it for a page.
 */
import { expect, test } from 'vitest'
import { estilosUsados, leerHoja } from './estilosUsados.ts'

test('a page takes the rules that its own classes and elements may meet, in their order', () => {
  // `:where(.falta>…)` has a single part, so its class is required and the rule goes; `:is(.dark
  // *,.falta)` offers a choice and `:not(.falta)` excludes, so those rules stay.
  const hoja =
    leerHoja(`/*! a { */@layer base, utilities;@property --tw-x{syntax:"*"}@property --tw-y{syntax:"*"}
    @layer base{body,.otra p{color:red}}
    @layer utilities{.before\\:content-\\[\\"\\{\\"\\]:before{content:"}"}.\\[\\&_svg\\]\\:mt-1 svg{top:var(--tw-x)}
    .\\32 xl,.flex{display:flex}.flex:is(.dark *,.falta){color:blue}.flex:not(.falta){top:0}:where(.falta>:not(:last-child)){top:1px}.flex .falta{color:red}
    @media (width>=48rem){.md\\:w-1\\/2{width:50%;animation:girar 1s}}@media print{.falta{color:red}}}
    @keyframes girar{to{rotate:1turn}}@keyframes saltar{to{top:0}}`)
  // The last class="falta" is text: it follows `>` and no space, so it must not count.
  const html = `<p class="flex md:w-1/2"><b class="[&amp;_svg]:mt-1 before:content-[&quot;{&quot;]">class="falta"</b>`
  expect(estilosUsados(hoja, html)).toBe(
    '@layer base, utilities;@layer base{body{color:red}}' +
      '@layer utilities{.before\\:content-\\[\\"\\{\\"\\]:before{content:"}"}.\\[\\&_svg\\]\\:mt-1 svg{top:var(--tw-x)}' +
      '.flex{display:flex}.flex:is(.dark *,.falta){color:blue}.flex:not(.falta){top:0}@media (width>=48rem){.md\\:w-1\\/2{width:50%;animation:girar 1s}}}' +
      '@property --tw-x{syntax:"*"}@keyframes girar{to{rotate:1turn}}',
  )
})
