import js from '@eslint/js';
import svelte from 'eslint-plugin-svelte';
import globals from 'globals';
import ts from 'typescript-eslint';
import house from './scripts/houseRule.js';
import svelteConfig from './svelte.config.js';

export default ts.config(
  {
    ignores: ['node_modules/', 'dist/', 'dist-package/', '.svelte-kit/', '.data/', 'messages/compiled/']
  },
  js.configs.recommended,
  ts.configs.recommended,
  svelte.configs.recommended,
  {
    languageOptions: { globals: { ...globals.browser, ...globals.node } },
    plugins: { house },
    rules: {
      'house/arrows': 'error',
      'no-undef': 'off',
      '@typescript-eslint/no-explicit-any': 'off',
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', varsIgnorePattern: '^_', ignoreRestSiblings: true }
      ],
      'svelte/no-navigation-without-resolve': 'off',
      // svelte-check reports what is needed and what is not; this rule sees only half of the warnings.
      'svelte/no-unused-svelte-ignore': 'off',
      // A class of any other colour does nothing, and takes the place of one that would.
      'no-restricted-syntax': [
        'error',
        ...['SvelteLiteral[value=', 'Literal[value='].map((start) => ({
          selector: `${start}/\\b(bg|text|border|ring|fill|stroke)-[a-z]+-\\d{2,3}\\b/]`,
          message: 'Only the colours at the top of src/app.css exist.'
        }))
      ],
      'no-restricted-imports': [
        'error',
        {
          name: '@lucide/svelte',
          message: "Import each icon by itself: '@lucide/svelte/icons/moon'. The whole set slows every start."
        }
      ]
    }
  },
  {
    // A failure that nothing awaits shows nowhere in the host.
    files: ['host/**/*.ts'],
    ignores: ['**/*.test.ts'],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' }
  },
  {
    files: ['**/*.svelte', '**/*.svelte.ts'],
    languageOptions: { parserOptions: { parser: ts.parser, svelteConfig } },
    // What a component's module script holds outlives the run that the rule looks at.
    rules: { 'no-useless-assignment': 'off' }
  }
);
